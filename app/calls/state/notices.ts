/** Remembers which alerts about a recording are due. Each alert is shown once, even if it became due several times. */

type RecordingNotice = 'recording' | 'willBePosted' | 'error';

const due = new Set<RecordingNotice>();

export const needsRecordingAlert = (): void => void due.add('recording');

export const needsRecordingWillBePostedAlert = (): void => void due.add('willBePosted');

export const needsRecordingErrorAlert = (): void => void due.add('error');

/** Returns whether the notice is due, and marks it as shown. */
export const spendNotice = (notice: RecordingNotice): boolean => due.delete(notice);

export const resetNotices = (): void => due.clear();
