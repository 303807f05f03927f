/*
 * Shows the user's presence in a row and lets the user change it in a bottom sheet. A press on one
 * of the sheet's choices leads back to `choose`, which sends the new presence through `apply`.
 * Somebody who is out of office is asked first, and `apply` is then left to the confirmation. The
 * row itself is not touched by this: it follows `currentUser`.
 */
import { type MessageDescriptor, useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { setStatus } from '@/actions/remote/status';
import { dimsOnPress } from '@/components/press_feedback';
import { SheetTitle } from '@/components/sheet/SheetTitle';
import { ITEM_HEIGHT, SlideUpPanelItem } from '@/components/sheet/SlideUpPanelItem';
import { PRESENCE_TEXTS, presenceGlyph } from '@/components/user/presence';
import { UserStatus as StatusGlyph } from '@/components/user/UserStatus';
import { General } from '@/constants';
import { TITLE_HEIGHT } from '@/constants/bottom_sheet';
import type { UserModel } from '@/database/models/user';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useLabelSide } from '@/hooks/label_side';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { bottomSheet, dismissBottomSheet } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { bottomSheetSnapPoint } from '@/utils/device';
import { confirmOutOfOfficeDisabled } from '@/utils/user/user';
import { secureGetFromRecord } from '@/utils/values';
import { getRowStyles } from './row_styles';

/**
 * Used for the sheet's own title and for the heading inside its content, so that both agree.
 */
const TITLE = { id: t('user_status.title'), defaultMessage: 'Status' };

/** Shows whether the user is online. A press opens the sheet in which the user can change that. */
export function UserStatus({ currentUser }: { currentUser: UserModel }) {
  const intl = useIntl();
  const theme = useTheme();
  const styles = getRowStyles(theme);
  const serverUrl = useServerUrl();

  // Nobody waits for the result. It is also the callback of the confirmation, which calls it with
  // the status.
  const apply = (status: string) => void setStatus(serverUrl, { status });

  async function choose(status: string) {
    // Read before the wait below, so that both conditions go by the same answer. Otherwise a
    // change of presence during the closing could send the choice twice or not at all.
    const isOutOfOffice = currentUser.status === General.OUT_OF_OFFICE;
    // Sent before the sheet has closed, so the request is not held up by the closing.
    if (!isOutOfOffice) apply(status);
    await dismissBottomSheet();
    // Asked only after the sheet is gone, so the question does not have to appear over it or be
    // closed along with it.
    if (isOutOfOffice) confirmOutOfOfficeDisabled(intl, status, apply);
  }

  // The open height is reckoned for four rows plus the title. That number is written out here and
  // not derived from `PRESENCE_TEXTS`, so the two have to be changed together.
  const openSheet = usePreventDoubleTap(() =>
    bottomSheet({
      closeButtonId: 'close-set-user-status',
      renderContent: () => <Choices choose={choose} />,
      snapPoints: [1, bottomSheetSnapPoint(4, ITEM_HEIGHT) + TITLE_HEIGHT],
      theme,
      title: intl.formatMessage(TITLE),
    }),
  );

  return (
    <Pressable role="button" onPress={openSheet} style={dimsOnPress(styles.row)} testID="account.user_presence.option">
      <View style={styles.icon}>
        <StatusGlyph size={24} status={currentUser.status} />
      </View>
      <Text style={[styles.label, useLabelSide()]}>
        {intl.formatMessage(secureGetFromRecord(LABELS, currentUser.status) ?? OFFLINE)}
      </Text>
    </Pressable>
  );
}

/**
 * The rows follow the order of the entries in `PRESENCE_TEXTS`. The key of an entry is also the
 * value that is sent: the row "Away" hands `away` to `choose`.
 */
function Choices({ choose }: { choose: (status: string) => void }) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  return (
    <>
      <SheetTitle {...TITLE} />
      {Object.entries(PRESENCE_TEXTS).map(([status, text]) => {
        const { name, color } = presenceGlyph(status, theme);
        return (
          <SlideUpPanelItem
            key={status}
            leftIcon={name}
            leftIconStyles={{ color }}
            text={formatMessage(text)}
            onPress={() => choose(status)}
            testID={`user_status.${status}.option`}
          />
        );
      })}
    </>
  );
}

/**
 * The label for each status that `LABELS` does not list, including a missing or unknown one, so
 * the row is never without text.
 */
const OFFLINE = { id: t('status_dropdown.set_offline'), defaultMessage: 'Offline' };
/**
 * Out of office has a label here because the row must be able to name it.
 */
const LABELS: Readonly<Record<string, MessageDescriptor>> = {
  [General.ONLINE]: { id: t('status_dropdown.set_online'), defaultMessage: 'Online' },
  [General.AWAY]: { id: t('status_dropdown.set_away'), defaultMessage: 'Away' },
  [General.DND]: { id: t('status_dropdown.set_dnd'), defaultMessage: 'Do Not Disturb' },
  [General.OUT_OF_OFFICE]: { id: t('status_dropdown.set_ooo'), defaultMessage: 'Out Of Office' },
};
