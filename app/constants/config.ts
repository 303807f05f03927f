/** Values in the server's configuration. The first three are those of `CollapsedThreads`. */
export const Config = {
  ALWAYS_ON: 'always_on',
  DEFAULT_ON: 'default_on',
  DISABLED: 'disabled',
  TRUE: 'true',
} as const;
