/*
 * Shows a bottom sheet with a participant's name and the actions a host can take on their session.
 * `HostControlsView` works out the sheet's height from the number of rows, and `Entries` renders
 * those rows, so both must use the same conditions. They read the fixed `session` and the live
 * `screenOn`. Requests go to the call's server, and muting, lowering a hand, stopping a share and
 * changing the host share one path that closes the sheet and reports a failure.
 */
import { useIntl } from 'react-intl';
import { ScrollView, View } from 'react-native';
import { removeFromCall } from '@/calls/actions/remove_from_call';
import { hostLowerHand, hostMake, hostMuteSession, hostStopScreenshare } from '@/calls/actions/requests';
import { useHostMenus } from '@/calls/components/use_host_controls';
import { useClosingWithCall } from '@/calls/screens/use_closing_with_call';
import type { CallSession } from '@/calls/utils/records';
import { LOWER_HAND } from '@/calls/utils/texts';
import { ITEM_HEIGHT, SlideUpPanelItem } from '@/components/sheet/SlideUpPanelItem';
import { UserProfileTitle } from '@/components/user/UserProfileTitle';
import { Screens } from '@/constants';
import { OnServer } from '@/hooks/OnServer';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { BottomSheet } from '@/screens/bottom_sheet/BottomSheet';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { alertFailedChange } from '@/utils/alerts';
import { bottomSheetSnapPoint } from '@/utils/device';
import type { CatalogueText } from '@/utils/server/client_error';
import { changeOpacity } from '@/utils/theme/color';
import { displayUsername } from '@/utils/user/user';

interface Props {
  closeButtonId?: string;
  /** The session as it was when the sheet opened. It isn't updated, so that the rows don't move under the finger. */
  session: CallSession;
  serverUrl: string;
  channelId: string;
  screenOn?: string;
  teammateNameDisplay: string;
  hideGuestTags: boolean;
}

/**
 * Room for the participant's title, added to the height only if `session.userModel` exists.
 */
const TITLE_HEIGHT = 118;
/**
 * The line's height of 1 and its vertical margins of 8: 8 + 1 + 8 = 17. It has to change along
 * with the `separator` style.
 */
const SEPARATOR_HEIGHT = 17;
/**
 * "Make host", "View profile" and "Remove from call", which are there in any state of the session.
 */
const FIXED_ROWS = 3;

const MUTE = { id: t('mobile.calls_mute_participant'), defaultMessage: 'Mute participant' };
const STOP_SHARING = { id: t('mobile.calls_stop_screenshare'), defaultMessage: 'Stop screen share' };
const MAKE_HOST = { id: t('mobile.calls_make_host'), defaultMessage: 'Make host' };
const VIEW_PROFILE = { id: t('mobile.calls_view_profile'), defaultMessage: 'View profile' };
const REMOVE = { id: t('mobile.calls_remove_participant'), defaultMessage: 'Remove from call' };

/** What the host or a system admin can do with a participant's session. */
export function HostControlsView(props: Props) {
  const { session, serverUrl, screenOn } = props;
  const styles = getStyleSheet(useTheme());
  // Given a session, the sheet also closes when that participant leaves, as `session` itself
  // wouldn't show it.
  useClosingWithCall(session.sessionId);

  // Counts the optional rows that apply. Someone unmuted with `raisedHand` 20 who isn't sharing
  // gives `[true, 20, false]`, of which two remain, so there are 3 + 2 = 5 rows. A new optional
  // row in `Entries` needs its condition here too, or the sheet gets too low.
  const rows = FIXED_ROWS + [!session.muted, session.raisedHand, screenOn === session.sessionId].filter(Boolean).length;
  const height = bottomSheetSnapPoint(rows, ITEM_HEIGHT) + SEPARATOR_HEIGHT + (session.userModel ? TITLE_HEIGHT : 0);
  // The user belongs to the call's server, so the title is rendered within that server's context
  // and not that of the server on screen.
  const renderContent = () => (
    <ScrollView style={styles.scroller} contentContainerStyle={styles.content}>
      {session.userModel && (
        <OnServer serverUrl={serverUrl}>
          <UserProfileTitle
            user={session.userModel}
            teammateDisplayName={props.teammateNameDisplay}
            hideGuestTags={props.hideGuestTags}
          />
        </OnServer>
      )}
      <Entries {...props} />
    </ScrollView>
  );
  return (
    <BottomSheet
      componentId={Screens.CALL_HOST_CONTROLS}
      closeButtonId={props.closeButtonId}
      renderContent={renderContent}
      snapPoints={[1, height]}
      testID="call_host_controls"
    />
  );
}

function Entries({ session, serverUrl, channelId, screenOn, teammateNameDisplay }: Props) {
  const intl = useIntl();
  const { formatMessage } = intl;
  const styles = getStyleSheet(useTheme());
  const { openUserProfile } = useHostMenus();
  // `hostMake` is asked with the user's id, the other requests with the id of this one session.
  const { sessionId, userId, userModel } = session;

  /** Sends a request and closes the sheet. Its effect arrives as an event. */
  const ask = (label: CatalogueText, request: typeof hostMake, id: string) => async () => {
    // Not waited for, so the sheet goes at once while the request is under way. A failure is still
    // reported after that.
    void dismissBottomSheet();
    alertFailedChange(intl, await request(serverUrl, channelId, id), label);
  };
  // The participants' sheet lies below this one, so both have to be gone before the profile opens.
  // The whole session is handed over, not just the user.
  async function viewProfile() {
    await Promise.all([Screens.CALL_HOST_CONTROLS, Screens.CALL_PARTICIPANTS].map(dismissBottomSheet));
    await openUserProfile(session);
  }
  // Unlike the requests made by `ask`, this one gets the participant's name as displayed in the
  // call, and the sheet isn't closed here.
  const remove = () =>
    removeFromCall(serverUrl, displayUsername(userModel, { locale: intl.locale, teammateNameDisplay }), {
      channelId,
      sessionId,
      intl,
    });

  // The hand is tested with `> 0` because a bare 0 before `&&` would itself be rendered, and React
  // Native doesn't accept text outside a text component.
  return (
    <>
      {!session.muted && (
        <SlideUpPanelItem
          leftIcon="microphone-off"
          text={formatMessage(MUTE)}
          onPress={ask(MUTE, hostMuteSession, sessionId)}
        />
      )}
      {session.raisedHand > 0 && (
        <SlideUpPanelItem
          leftIcon="hand-right-outline-off"
          text={formatMessage(LOWER_HAND)}
          onPress={ask(LOWER_HAND, hostLowerHand, sessionId)}
        />
      )}
      {screenOn === sessionId && (
        <SlideUpPanelItem
          leftIcon="monitor-off"
          text={formatMessage(STOP_SHARING)}
          onPress={ask(STOP_SHARING, hostStopScreenshare, sessionId)}
        />
      )}
      <SlideUpPanelItem
        leftIcon="monitor-account"
        text={formatMessage(MAKE_HOST)}
        onPress={ask(MAKE_HOST, hostMake, userId)}
      />
      <SlideUpPanelItem leftIcon="account-outline" text={formatMessage(VIEW_PROFILE)} onPress={viewProfile} />
      <View style={styles.separator} />
      <SlideUpPanelItem leftIcon="minus-circle-outline" text={formatMessage(REMOVE)} destructive onPress={remove} />
    </>
  );
}

/**
 * The scroller reaches 20 further out on each side and its content is padded by the same 20. The
 * rows keep their place while the scrolling area is wider, so both numbers must change together.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  scroller: { marginHorizontal: -20 },
  content: { paddingHorizontal: 20 },
  separator: { backgroundColor: changeOpacity(centerChannelColor, 0.08), height: 1, marginVertical: 8 },
}));
