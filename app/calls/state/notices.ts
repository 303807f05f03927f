/** Notices about a recording. Each shows once after it became due, however often it did. */

type RecordingNotice = 'recording' | 'willBePosted' | 'error';

const due = new Set<RecordingNotice>();

export const needsRecordingAlert = (): void => void due.add('recording');

export const needsRecordingWillBePostedAlert = (): void => void due.add('willBePosted');

export const needsRecordingErrorAlert = (): void => void due.add('error');

/** Whether the notice was due. Afterwards it isn't. */
export const spendNotice = (notice: RecordingNotice): boolean => due.delete(notice);

export const resetNotices = (): void => due.clear();
