import type { CurrentCall } from '@/calls/utils/records';

/** The current call without who is speaking, so that the screen isn't rendered each time that changes. */
export type ShownCall = Omit<CurrentCall, 'voiceOn'>;

export const isRecording = ({ recState }: ShownCall): boolean => Boolean(recState?.start_at && !recState.end_at);

/** Whether a recording was requested and hasn't begun yet. */
export const isRecordingAhead = ({ recState }: ShownCall): boolean =>
  Boolean(recState?.init_at && !recState.start_at && !recState.end_at);

export const isCaptioning = ({ capState }: ShownCall): boolean => (capState?.start_at ?? 0) > (capState?.end_at ?? 0);
