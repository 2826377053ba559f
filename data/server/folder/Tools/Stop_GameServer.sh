#!/bin/sh
# How a console stops its outside service. Make it fit yours; any result but 0 is shown as an error.
exec systemctl stop game-server
