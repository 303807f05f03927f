import { observeChanges } from '@/components/record_changes';
import type { Database } from '@/database/objects/database';
import { withObservables } from '@/hooks/with_observables';
import { type UserAvatarsStackProps, UserAvatarsStackView } from './UserAvatarsStackView';

type Given = Pick<UserAvatarsStackProps, 'users'> & { database: Database };

/** Is rendered again when its users change. In a list's rows use `UserAvatarsStackView`: the list reads the users. */
export const UserAvatarsStack = withObservables(['users'], ({ users }: Given) => ({
  changes: observeChanges(users),
}))(UserAvatarsStackView);
