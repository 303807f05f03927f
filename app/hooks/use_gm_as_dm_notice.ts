/*
 * Shows an alert if the feature is on, the channel is a group message and no answer is on record.
 * An answer can be on record in two places: the preferences that the caller passes in, and
 * `noticeShown` in the shared ephemeral store. Both buttons add to `noticeShown`, and only the
 * second also hands a preference to the caller.
 */
import { useEffect, useRef } from 'react';
import { useIntl } from 'react-intl';
import { Alert } from 'react-native';
import { General, Preferences } from '@/constants';
import { t } from '@/i18n/messages';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiPreference } from '@/types/preference';
import { getPreferenceAsBool } from '@/utils/user/preference';

const { SYSTEM_NOTICE } = Preferences.CATEGORIES;
const { GM_AS_DM } = Preferences.NOTICES;

interface UseGMasDMNoticeOptions {
  dismissedGMasDMNotice: readonly Pick<ApiPreference, 'category' | 'name' | 'value'>[];
  hasGMasDMFeature: boolean;
  savePreferences: (preferences: ApiPreference[]) => unknown;
}

/**
 * Explains once, when the user opens a group message, that these now notify like direct messages. "Don't Show Again" is
 * stored by `savePreferences`.
 */
export function useGMasDMNotice(
  userId: string,
  channelType: string,
  { dismissedGMasDMNotice, hasGMasDMFeature, savePreferences }: UseGMasDMNoticeOptions,
): void {
  const intl = useIntl();
  const isChecked = useRef(false);

  // Without a dependency list this runs after every rendering, and the ref lets only the first run
  // through. A feature flag or preference that arrives later has no effect until the component is
  // mounted anew.
  useEffect(() => {
    if (isChecked.current) return;
    isChecked.current = true;
    const { noticeShown } = EphemeralStoreSingleton;
    const isDismissed = getPreferenceAsBool(dismissedGMasDMNotice, SYSTEM_NOTICE, { name: GM_AS_DM });
    if (!hasGMasDMFeature || isDismissed || channelType !== General.GM_CHANNEL || noticeShown.has(GM_AS_DM)) return;

    const title = { id: t('system_notice.title.gm_as_dm'), defaultMessage: 'Updates to Group Messages' };
    const body = {
      id: t('system_noticy.body.gm_as_dm'),
      defaultMessage:
        'You will now be notified for all activity in your group messages along with a notification badge for every new message.\n\nYou can configure this in notification preferences for each group message.',
    };
    const remind = { id: t('system_notice.remind_me'), defaultMessage: 'Remind Me Later' };
    const dontShow = { id: t('system_notice.dont_show'), defaultMessage: "Don't Show Again" };
    Alert.alert(intl.formatMessage(title), intl.formatMessage(body), [
      { text: intl.formatMessage(remind), onPress: () => noticeShown.add(GM_AS_DM) },
      {
        text: intl.formatMessage(dontShow),
        onPress: () => {
          // Holds the notice back at the next mount even if the saved preference hasn't reached
          // `dismissedGMasDMNotice` by then.
          noticeShown.add(GM_AS_DM);
          savePreferences([{ category: SYSTEM_NOTICE, name: GM_AS_DM, user_id: userId, value: 'true' }]);
        },
      },
    ]);
  });
}
