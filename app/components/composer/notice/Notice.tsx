import { partId } from '@/components/part_id';
import type { WritingAccess } from '@/database/queries/writing_access';
import { Archived } from './Archived';
import { ReadOnlyChannel } from './ReadOnlyChannel';

interface Props {
  access: Exclude<WritingAccess, 'open'>;
  bottomInset: number;
  /** The `testID` of the composer that would be in this place. */
  testID?: string;
}

/** Says why nobody can write here. */
export function Notice({ access, bottomInset, testID }: Props) {
  if (access === 'read only') return <ReadOnlyChannel bottomInset={bottomInset} testID={partId(testID, 'read_only')} />;
  return (
    <Archived deactivated={access === 'deactivated'} bottomInset={bottomInset} testID={partId(testID, 'archived')} />
  );
}
