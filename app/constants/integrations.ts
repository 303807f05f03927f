/** Subtypes of a text field in an interactive dialog. */
export const VALID_TYPES: ReadonlySet<string> = new Set([
  'input',
  'textarea',
  'number',
  'email',
  'tel',
  'url',
  'password',
]);

export const Integrations = { VALID_TYPES } as const;
