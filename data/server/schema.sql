-- The master browser's two databases. Loading this again changes nothing.
-- Names and codes compare byte by byte, blanks at their ends too, as the server's map file does.

CREATE DATABASE IF NOT EXISTS directory CHARACTER SET utf8mb4 COLLATE utf8mb4_nopad_bin;

CREATE TABLE IF NOT EXISTS directory.users (
    UserID   INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
    UserName VARCHAR(128) NOT NULL UNIQUE
) ENGINE = InnoDB;

CREATE DATABASE IF NOT EXISTS records CHARACTER SET utf8mb4 COLLATE utf8mb4_nopad_bin;

-- A new profile needs only its name. The code is NULL when there is none: an empty one would match an empty request.
-- The rating is the number of bits set in the anti-farm vector, which is empty until the first race.
CREATE TABLE IF NOT EXISTS records.profiles (
    ProfileID       INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
    ProfileName     VARCHAR(127) NOT NULL UNIQUE,
    ProfileCode     VARCHAR(128) NULL UNIQUE,
    UserID          INT NOT NULL DEFAULT 0,
    HighScore       INT NOT NULL DEFAULT 0,
    Ranking         INT NOT NULL DEFAULT 0,
    Rating          INT NOT NULL DEFAULT 0,
    RatingDeviation INT NOT NULL DEFAULT 0,
    LastMultiGame   BIGINT NOT NULL DEFAULT 0,
    Reserve         INT NOT NULL DEFAULT 0,
    AntiFarmVector  VARCHAR(1024) NOT NULL DEFAULT ''
) ENGINE = InnoDB;

-- A row for each player of each race; position 0 has won. The server counts on the order of these columns.
CREATE TABLE IF NOT EXISTS records.playerraceinfo (
    GameID   INT NOT NULL,
    PlayerID INT NOT NULL,
    Position INT NOT NULL,
    PRIMARY KEY (GameID, Position)
) ENGINE = InnoDB;
