import { useEffect, useState } from 'react';
import { type CustomAttributes, fetchCustomAttributes } from '@/actions/remote/profile';
import type { UserModel } from '@/database/models/user';
import { useServerUrl } from '@/hooks/server_context';
import { attributeKey, type StandardKey, type UserInfo } from './profile_fields';

/**
 * The values of the form: what the user has typed, otherwise what is stored. A field that the user hasn't touched, or
 * that has again what stood there before, follows the store, so that saving doesn't undo changes from other devices.
 * `typed` holds the others by their keys.
 */
export function useUserInfo(user: UserModel, typedBefore: Readonly<Record<string, string>> = {}) {
  const loaded = Object.values(useCustomAttributes(user.id));
  const [typed, setTyped] = useState<ReadonlyMap<string, string>>(new Map(Object.entries(typedBefore)));
  const [before] = useState(() => new Map<string, string>());
  const differs = (key: string, stored: string) => (typed.get(key) ?? stored) !== stored;

  const stored = textsOf((key) => user[key] ?? '');
  const storedTexts: Readonly<Record<string, string>> = {
    ...stored,
    ...Object.fromEntries(loaded.map(({ id, value }) => [attributeKey(id), value])),
  };
  const attributes = loaded.map((one) => ({ ...one, value: typed.get(attributeKey(one.id)) ?? one.value }));
  const changed = attributes.filter(({ value }, at) => value !== loaded[at]?.value);
  const userInfo: UserInfo = { ...textsOf((key) => typed.get(key) ?? stored[key]), customAttributes: byId(attributes) };
  return {
    typed: Object.fromEntries(typed),
    userInfo,
    changedAttributes: byId(changed),
    hasChangedFields: changed.length > 0 || Object.entries(stored).some(([key, value]) => differs(key, value)),
    hasNewUsername: differs('username', stored.username),
    onUpdateField(key: string, value: string) {
      const storedText = storedTexts[key] ?? '';
      if (!differs(key, storedText)) before.set(key, storedText);
      const isTakenBack = value === (before.get(key) ?? storedText);
      setTyped(
        (latest) => new Map([...latest].filter(([other]) => other !== key).concat(isTakenBack ? [] : [[key, value]])),
      );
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
