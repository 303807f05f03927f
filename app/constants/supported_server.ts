/** The lowest server version that is supported, whole and in parts. */
export const FULL_VERSION = '9.11.0';
export const MAJOR_VERSION = 9;
export const MIN_VERSION = 11;
export const PATCH_VERSION = 0;

/** The app refuses to work with a server below this version. */
export const MIN_REQUIRED_VERSION = '5.26.2';

export const SupportedServer = {
  FULL_VERSION,
  MAJOR_VERSION,
  MIN_VERSION,
  PATCH_VERSION,
  MIN_REQUIRED_VERSION,
} as const;
