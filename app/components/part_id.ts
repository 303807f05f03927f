/** Returns the `testID` for a part of a component. */
export const partId = (testID: string | undefined, part: string) => testID && `${testID}.${part}`;
