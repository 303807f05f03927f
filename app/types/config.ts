/** Every value is text: switches are "true" or "false", numbers are in decimal. */
export interface ApiClientConfig {
  [setting: string]: string;
}
