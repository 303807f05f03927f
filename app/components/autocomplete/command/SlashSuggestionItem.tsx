/*
 * Draws one suggestion as an icon beside its name, hint and description. The icon may be an
 * ordinary address or a picture written out in the address itself, which is first redrawn by a
 * module loaded on demand. Whenever there is no usable picture, a slash is drawn in its place.
 */
import { useEffect, useState } from 'react';
import { Image, Text, View } from 'react-native';
import { SuggestionRow } from '@/components/autocomplete/SuggestionRow';
import { COMMAND_SUGGESTION_ERROR } from '@/constants/apps';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiCommandSuggestion } from '@/types/integration';
import { webPictureAddress } from '@/utils/file/picture_address';
import { logDebug } from '@/utils/log';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  suggestion: ApiCommandSuggestion;
  onPress: () => void;
}

export function SlashSuggestionItem({ suggestion, onPress }: Props) {
  const styles = getStyleSheet(useTheme());
  const { Complete, Suggestion, Hint, Description, IconData } = suggestion;
  // If `Complete` has no blank, the suggestion is the command itself, and its leading slash is
  // dropped: "/away" is shown as "away". Later words keep theirs, so for `Complete` "open /tmp"
  // the suggestion "/tmp" stays as it is.
  const name = Complete.includes(' ') ? Suggestion : Suggestion.replace(/^\//, '');
  const testID = `autocomplete.slash_suggestion_item.${Suggestion}`;
  // The key on the icon gives a new address a fresh component. Otherwise a picture that failed
  // would leave its mark on the next one in this row. An error's description gets three lines
  // instead of one.
  return (
    <SuggestionRow onPress={onPress} style={styles.row} testID={testID}>
      <View aria-hidden style={styles.iconBox}>
        <CommandIcon key={IconData} icon={IconData} />
      </View>
      <View style={styles.texts}>
        <Text style={styles.name} testID={`${testID}.name`}>
          {[name, Hint].filter(Boolean).join(' ')}
        </Text>
        {Boolean(Description) && (
          <Text
            numberOfLines={IconData === COMMAND_SUGGESTION_ERROR ? 3 : 1}
            style={styles.description}
            testID={`${testID}.description`}
          >
            {Description}
          </Text>
        )}
      </View>
    </SuggestionRow>
  );
}

/**
 * Draws a command's icon, which the server chooses. Drawn as an image, an SVG can neither run scripts nor load
 * anything: https://www.w3.org/TR/SVG2/conform.html
 */
function CommandIcon({ icon }: { icon: string }) {
  const { centerChannelColor: color } = useTheme();
  const [isBroken, setBroken] = useState(false);
  const uri = useIconAddress(icon);
  // Checked before the address is used, because here the icon's text is a marker and not a
  // picture.
  if (icon === COMMAND_SUGGESTION_ERROR)
    return <GlimmarkIcon name="alert-circle-outline" size={24} style={{ color }} />;
  // Also covers the time until a written icon has been redrawn, so the slash may be seen briefly
  // before the picture. It takes its colour from the surrounding box through `currentColor`.
  if (!uri || isBroken) {
    return (
      <svg aria-hidden="true" height={16} viewBox="0 0 10 16" width={10}>
        <path d="M7.6 0H10L2.4 16H0z" fill="currentColor" />
      </svg>
    );
  }
  // Judged by the icon as it was given, not by the redrawn address. Both sizes fit into the box of
  // 35.
  const size = icon.startsWith('data:image/svg+xml') ? 32 : 16;
  return (
    <Image
      onError={() => setBroken(true)}
      resizeMode="contain"
      source={{ uri }}
      style={{ height: size, width: size }}
    />
  );
}

/** An icon that stands in its address could block the page, and is made harmless first. */
function useIconAddress(icon: string) {
  // Only written icons wait for the effect below. Others get their address in the same render.
  const isWritten = icon.startsWith('data:');
  const [drawn, setDrawn] = useState<string>();
  // If loading the module or redrawing fails, the error is only logged. `drawn` then stays
  // undefined, and the caller shows the slash.
  useEffect(() => {
    if (isWritten)
      import('@platform/media/drawing/draw').then(({ drawAddress }) => drawAddress(icon)).then(setDrawn, logDebug);
  }, [isWritten, icon]);
  return isWritten ? drawn : webPictureAddress(icon);
}

/**
 * The box sets a text colour although it holds no text, because the drawn slash inherits it.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  row: { paddingVertical: 6 },
  iconBox: {
    alignItems: 'center',
    backgroundColor: changeOpacity(centerChannelColor, 0.08),
    borderRadius: 4,
    color: centerChannelColor,
    height: 35,
    justifyContent: 'center',
    width: 35,
  },
  texts: { flex: 1 },
  name: { ...typography('Body', 100), color: centerChannelColor, fontSize: 15 },
  description: { ...typography('Body', 75), color: changeOpacity(centerChannelColor, 0.56) },
}));
