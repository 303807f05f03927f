/*
 * Supplies the profile view with the current user and the settings that decide what may be edited,
 * all observed in the database so that a change shows while the screen is open.
 */
import { combineLatest, map } from 'rxjs';
import type { Database } from '@/database/objects/database';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { observeCurrentUser } from '@/database/queries/user';
import { withObservables } from '@/hooks/with_observables';
import { EditProfileView } from './EditProfileView';

export const EditProfile = withObservables([], ({ database }) => ({
  currentUser: observeCurrentUser(database),
  lockedFirstName: observeLock(database, 'FirstName'),
  lockedLastName: observeLock(database, 'LastName'),
  lockedNickname: observeLock(database, 'Nickname'),
  lockedPosition: observeLock(database, 'Position'),
  lockedPicture: observeConfigBooleanValue(database, 'LdapPictureAttributeSet'),
  enableCustomAttributes: observeConfigBooleanValue(database, 'FeatureFlagCustomProfileAttributes'),
}))(EditProfileView);

/**
 * Emits once both settings are known and again when either changes. For "Nickname" it combines
 * `LdapNicknameAttributeSet` and `SamlNicknameAttributeSet`; one of them is enough to give true.
 */
const observeLock = (database: Database, field: string) =>
  combineLatest([
    observeConfigBooleanValue(database, `Ldap${field}AttributeSet`),
    observeConfigBooleanValue(database, `Saml${field}AttributeSet`),
  ]).pipe(map(([ldap, saml]) => ldap || saml));
