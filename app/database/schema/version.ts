/** Goes up with each change to a server's tables. A version of the app can't read data of a later one. */
export const DATA_VERSION = 6;
