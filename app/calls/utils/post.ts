import { isText } from '@/utils/shape';
import { ensureNumber, ensureString, fieldsOf, isRecord, isRecordOf, isStringArray } from '@/utils/values';

export interface CallPostProps {
  title: string;
  start_at: number;
  end_at: number;
  recordings: Record<string, CallJobMetadata>;
  transcriptions: Record<string, CallJobMetadata>;
  /** User ids. */
  participants: string[];
  /** File ids. */
  recording_files: string[];
}

/** What the post of a call says about a file of its recording or transcription. */
export interface CallJobMetadata {
  file_id: string;
  post_id: string;
  tr_id?: string;
  rec_id?: string;
}

/** Reads the properties of a call's post. A property of the wrong type counts as empty. */
export function getCallPropsFromPost(post: { props?: unknown }): CallPostProps {
  const props = fieldsOf(post.props);
  return {
    title: ensureString(props.title),
    start_at: readTime(props.start_at),
    end_at: readTime(props.end_at),
    recordings: readJobs(props.recordings),
    transcriptions: readJobs(props.transcriptions),
    participants: readIds(props.participants),
    recording_files: readIds(props.recording_files),
  };
}

export const isCallJobMetadata = (value: unknown): value is CallJobMetadata =>
  isRecord(value) &&
  [value.file_id, value.post_id].every(isText) &&
  [value.tr_id, value.rec_id].every((id) => id === undefined || isText(id));

/** Reads a time, or 0 for a number that is no valid date, since formatting it would throw. */
const readTime = (value: unknown) => (Number.isNaN(new Date(ensureNumber(value)).getTime()) ? 0 : ensureNumber(value));

const readJobs = (value: unknown) => (isRecordOf(value, isCallJobMetadata) ? value : {});

const readIds = (value: unknown) => (isStringArray(value) ? value : []);
