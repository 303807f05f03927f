/*
 * Heads the info screen of the remaining channel types with the display name and, if there is one,
 * the purpose. A long press on the purpose opens a sheet for copying it.
 */
import { Pressable, Text } from 'react-native';
import { map } from 'rxjs';
import { useCopySheet } from '@/components/markdown/use_copy_sheet';
import { Screens } from '@/constants';
import { observeChannelInfo } from '@/database/queries/channel';
import { useLabelSide } from '@/hooks/label_side';
import { withObservables } from '@/hooks/with_observables';
import { useTheme } from '@/theme/theme_context';
import { getTitleStyles } from './title_styles';

/**
 * The name and the purpose share one label side, so that both texts are aligned alike. An empty
 * purpose renders nothing, not even an empty area to press.
 */
function PublicPrivateView({ displayName, purpose }: { displayName: string; purpose: string }) {
  const styles = getTitleStyles(useTheme());
  const side = useLabelSide();
  const openCopySheet = useCopySheet();
  // Passes the purpose as it is at the time of the press, and names the channel info screen as the
  // place for the confirmation.
  const offerCopy = () =>
    openCopySheet({
      closeButtonId: 'close-mardown-link',
      confirmOn: Screens.CHANNEL_INFO,
      text: purpose,
      what: 'purpose',
    });
  return (
    <>
      <Text role="heading" aria-level={2} style={[styles.name, side]}>
        {displayName}
      </Text>
      {Boolean(purpose) && (
        <Pressable onLongPress={offerCopy}>
          <Text style={[styles.description, side]}>{purpose}</Text>
        </Pressable>
      )}
    </>
  );
}

export const PublicPrivate = withObservables(['channelId'], ({ database, channelId }) => ({
  purpose: observeChannelInfo(database, channelId).pipe(map((info) => info?.purpose ?? '')),
}))(PublicPrivateView);
