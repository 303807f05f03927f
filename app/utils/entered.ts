type Texts = Readonly<Record<string, string | undefined>>;

/** What somebody has entered into a form whose other fields show what is stored, also when that changes. */
export interface Entered {
  edits: Texts;
  /** What stood in the edited fields before. */
  before: Texts;
}

/** A field that has again what stood there before counts as untouched, so that saving doesn't undo what others change. */
export function withEdit(stored: Texts, { edits, before }: Entered, edit: Texts): Entered {
  const isTouched = (field: string) => edits[field] !== undefined && edits[field] !== stored[field];
  const valueBefore = (field: string) => (isTouched(field) ? before[field] : undefined) ?? stored[field];
  const changed = Object.entries({ ...edits, ...edit }).filter(([field, value]) => value !== valueBefore(field));
  return {
    edits: Object.fromEntries(changed),
    before: Object.fromEntries(changed.map(([field]) => [field, valueBefore(field)])),
  };
}
