/^SPLASH_SCREENS/d
s/^END_SCREENS.*/END_SCREENS = Zell\\SplashScreen/
s/^CARS = \(.*\)/&\nTRAFFIC = \1/
