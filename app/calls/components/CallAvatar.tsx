import { Platform } from '@platform/react_native/platform';
import { View } from 'react-native';
import type { CallReaction } from '@/calls/utils/records';
import { makeCallsTheme } from '@/calls/utils/theme';
import { ProfileImage } from '@/components/user/ProfileImage';
import type { UserModel } from '@/database/models/user';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import { ON_BAR } from './bar_styles';
import { ReactionEmoji } from './ReactionEmoji';

interface Props extends Signs {
  userModel?: UserModel;
  /** The call's server, which may be another than the one on screen. */
  serverUrl: string;
  /** The size of the picture. The halo of somebody who speaks is drawn around it, and its room is always kept. */
  size: number;
  speaking?: boolean;
  /** If undefined, no microphone is drawn. */
  muted?: boolean;
}

interface Signs {
  sharingScreen?: boolean;
  raisedHand?: boolean;
  reaction?: CallReaction['emoji'];
}

const MOST_FOR_SMALL = 72;
const SMALL = { halo: 3, mute: 28, muteGlyph: 18, corner: 32, cornerGlyph: 22 };
const LARGE = { halo: 6, mute: 36, muteGlyph: 24, corner: 40, cornerGlyph: 28 };

/** A participant's picture. Marks show whether they speak, are muted, share their screen, or raise a hand. */
export function CallAvatar({ userModel, serverUrl, size, speaking = false, muted, ...signs }: Props) {
  const styles = getStyleSheet(useTheme());
  const measures = size <= MOST_FOR_SMALL ? SMALL : LARGE;
  return (
    <View style={[styles.centered, circle(size + 4 * measures.halo), speaking && styles.outerHalo]}>
      <View style={[styles.centered, circle(size + 2 * measures.halo), speaking && styles.innerHalo]}>
        {userModel ? (
          <ProfileImage author={userModel} size={size} url={serverUrl} />
        ) : (
          <GlimmarkIcon name="account-outline" size={size} style={styles.nobody} />
        )}
      </View>
      {muted !== undefined && (
        <View style={[styles.centered, styles.mark, styles.lower, circle(measures.mute), !muted && styles.open]}>
          <GlimmarkIcon color={ON_BAR} name={muted ? 'microphone-off' : 'microphone'} size={measures.muteGlyph} />
        </View>
      )}
      <CornerMark {...signs} glyphSize={measures.cornerGlyph} size={measures.corner} />
    </View>
  );
}

/** Shows one sign, since there is no room for more: a reaction, or else a shared screen, or else a raised hand. */
function CornerMark({ reaction, sharingScreen, raisedHand, ...sizes }: Signs & Record<'size' | 'glyphSize', number>) {
  const styles = getStyleSheet(useTheme());
  if (!reaction && !sharingScreen && !raisedHand) return null;
  const mark = [styles.centered, styles.mark, styles.upper, circle(sizes.size)];
  if (reaction) {
    const emojiSize = sizes.glyphSize - Platform.select({ ios: 3, default: 4 });
    return (
      <View style={mark}>
        <ReactionEmoji {...reaction} maxWidth={sizes.size - 6} size={emojiSize} />
      </View>
    );
  }
  return (
    <View style={[mark, styles.light]}>
      <GlimmarkIcon
        name={sharingScreen ? 'monitor' : 'hand-right'}
        size={sizes.glyphSize}
        style={sharingScreen ? styles.screen : styles.hand}
      />
    </View>
  );
}

const circle = (size: number) => ({ borderRadius: size / 2, height: size, width: size });

const getStyleSheet = makeStyleSheetFromTheme((theme) => ({
  centered: { alignItems: 'center', justifyContent: 'center' },
  outerHalo: { backgroundColor: changeOpacity(theme.onlineIndicator, 0.24) },
  innerHalo: { backgroundColor: changeOpacity(theme.onlineIndicator, 0.32) },
  nobody: { color: changeOpacity(ON_BAR, 0.56) },
  mark: { backgroundColor: makeCallsTheme(theme).callsBadgeBg, position: 'absolute', right: 0 },
  lower: { bottom: 0 },
  upper: { top: 0 },
  open: { backgroundColor: theme.onlineIndicator },
  light: { backgroundColor: ON_BAR },
  screen: { color: theme.dndIndicator },
  hand: { color: theme.awayIndicator },
}));
