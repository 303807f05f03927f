/** The subtypes of a text field in a dialog. */
export const VALID_TYPES: ReadonlySet<string> = /* @__PURE__ */ new Set([
  'input',
  'textarea',
  'number',
  'email',
  'tel',
  'url',
  'password',
]);

/** @public */
export const Integrations = { VALID_TYPES } as const;
