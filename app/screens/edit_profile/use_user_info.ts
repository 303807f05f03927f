/*
 * Merges what the user has typed with what is stored and works out what has changed. Typed texts
 * are kept by field key in `entered`, and each render lays them over the user record and the
 * fetched custom attributes. A stored value that changes later therefore shows through wherever
 * nothing was typed. The same comparison yields the flags and the changed attributes that a save
 * needs.
 */
import { useEffect, useState } from 'react';
import { type CustomAttributes, fetchCustomAttributes } from '@/actions/remote/profile';
import type { UserModel } from '@/database/models/user';
import { useServerUrl } from '@/hooks/server_context';
import { type Entered, withEdit } from '@/utils/entered';
import { attributeKey, type StandardKey, type UserInfo } from './profile_fields';

/**
 * The values of the form: what the user has typed, otherwise what is stored, also when that changes. `typed` holds the
 * former by their keys.
 */
export function useUserInfo(user: UserModel, typedBefore: Readonly<Record<string, string>> = {}) {
  const loaded = Object.values(useCustomAttributes(user.id));
  const [entered, setEntered] = useState<Entered>({ edits: typedBefore, before: {} });
  const typed = entered.edits;
  // `??` falls back only when nothing was typed, so a cleared field counts as an edit. With 'Ann'
  // stored, an empty text differs, while 'Ann' typed again doesn't.
  const differs = (key: string, stored: string) => (typed[key] ?? stored) !== stored;

  const stored = textsOf((key) => user[key] ?? '');
  const attributes = loaded.map((one) => ({ ...one, value: typed[attributeKey(one.id)] ?? one.value }));
  // Comparing by position works because `attributes` is mapped from `loaded` and keeps its order.
  const changed = attributes.filter(({ value }, at) => value !== loaded[at]?.value);
  const userInfo: UserInfo = { ...textsOf((key) => typed[key] ?? stored[key]), customAttributes: byId(attributes) };
  return {
    typed,
    userInfo,
    changedAttributes: byId(changed),
    hasChangedFields: changed.length > 0 || Object.entries(stored).some(([key, value]) => differs(key, value)),
    hasNewUsername: differs('username', stored.username),
    // Passes the stored texts of all fields along with the edit, attributes under their prefixed
    // keys. The updater form builds on the latest state, so two edits before the next render are
    // both kept.
    onUpdateField(key: string, value: string) {
      const ofAttributes = Object.fromEntries(loaded.map((one) => [attributeKey(one.id), one.value]));
      setEntered((latest) => withEdit({ ...stored, ...ofAttributes }, latest, { [key]: value }));
    },
  };
}

const textsOf = (read: (key: StandardKey) => string): Record<StandardKey, string> => ({
  email: read('email'),
  firstName: read('firstName'),
  lastName: read('lastName'),
  nickname: read('nickname'),
  position: read('position'),
  username: read('username'),
});

const byId = (attributes: CustomAttributes[string][]): CustomAttributes =>
  Object.fromEntries(attributes.map((attribute) => [attribute.id, attribute]));

/** The user's custom attributes; empty while they load, or if loading fails. */
function useCustomAttributes(userId: string) {
  const serverUrl = useServerUrl();
  const [attributes, setAttributes] = useState<CustomAttributes>({});
  // The cleanup marks the request as unwanted, so an answer that arrives after unmounting, or
  // after a change of server or user, can't overwrite newer attributes.
  useEffect(() => {
    let isWanted = true;
    void fetchCustomAttributes(serverUrl, userId).then((answer) => {
      if (isWanted && !answer.error) setAttributes(answer.attributes);
    });
    return () => {
      isWanted = false;
    };
  }, [serverUrl, userId]);
  return attributes;
}
