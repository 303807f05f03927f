/*
 * Shows the chosen icon and the title of a bookmark in one bordered row and lets the user change
 * both. It holds no state: the emoji, file, image address and title come from the parent, and each
 * change goes back through one of the two callbacks. The emoji is chosen on another screen, the
 * picker, which opens as a bottom sheet and is handed the emoji callback directly.
 */
import { useIntl } from 'react-intl';
import { Pressable, Text, TextInput, View } from 'react-native';
import { BookmarkIcon } from '@/components/bookmark/BookmarkIcon';
import { dimsOnPress } from '@/components/press_feedback';
import { Screens } from '@/constants';
import { t } from '@/i18n/messages';
import { openAsBottomSheet } from '@/navigation/navigation';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiFileInfo } from '@/types/file';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  disabled: boolean;
  title: string;
  emoji?: string;
  file?: ApiFileInfo;
  imageUrl?: string;
  setBookmarkDisplayName: (title: string) => void;
  /** Called with "" when the user chooses the icon of the file or site instead of an emoji. */
  setBookmarkEmoji: (emoji: string) => void;
}

const TITLE = { id: t('channel_bookmark.add.detail_title'), defaultMessage: 'Title' };
/**
 * This text serves twice: as the accessible name of the icon button and as the title of the sheet
 * that it opens.
 */
const ADD_EMOJI = { id: t('channel_bookmark.add.emoji'), defaultMessage: 'Add emoji' };

/** The icon and the title with which the bookmark will appear in the bookmarks bar. */
export function BookmarkDetail({ disabled, title, emoji, file, imageUrl, ...props }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  // The picker gets the file and image address besides the callback, since the user may choose
  // their icon there instead of an emoji. Nothing is awaited here: a choice arrives through
  // `setBookmarkEmoji`, and closing the sheet without one changes nothing.
  const openPicker = () =>
    openAsBottomSheet({
      closeButtonId: 'close-add-emoji',
      props: { file, imageUrl, onEmojiPress: props.setBookmarkEmoji },
      screen: Screens.EMOJI_PICKER,
      theme,
      title: formatMessage(ADD_EMOJI),
    });
  // While `disabled` is set, the row is shaded, the button ignores presses and the field can't be
  // edited, so the values stay as they are during a request.
  return (
    <View>
      <Text style={styles.heading}>{formatMessage(TITLE)}</Text>
      <View style={[styles.row, disabled && styles.shaded]}>
        <Pressable
          role="button"
          aria-label={formatMessage(ADD_EMOJI)}
          disabled={disabled}
          onPress={openPicker}
          style={dimsOnPress(styles.iconButton)}
        >
          <View style={styles.icon}>
            <BookmarkIcon {...{ emoji, file, imageUrl }} emojiSize={22} iconSize={30} imageSize={24} />
          </View>
          <GlimmarkIcon name="chevron-down" size={12} color={theme.centerChannelColor} />
        </Pressable>
        <TextInput
          aria-label={formatMessage(TITLE)}
          editable={!disabled}
          value={title}
          onChangeText={props.setBookmarkDisplayName}
          style={styles.input}
        />
      </View>
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelColor }) => {
  const line = changeOpacity(centerChannelColor, 0.16);
  // The input's right corners have a radius of 3 because they lie inside the row's border: radius
  // 4 less a border width of 1. `minWidth: 0` lets the input shrink below its natural width, so
  // that it doesn't push the row wider.
  return {
    heading: { ...typography('Heading', 100, 'SemiBold'), color: centerChannelColor, marginBottom: 8 },
    row: { borderColor: line, borderRadius: 4, borderWidth: 1, flexDirection: 'row', minHeight: 50 },
    shaded: { backgroundColor: line },
    iconButton: {
      alignItems: 'center',
      borderColor: line,
      borderRightWidth: 1,
      flexDirection: 'row',
      gap: 2,
      paddingLeft: 12,
      paddingRight: 8,
    },
    icon: { alignItems: 'center', height: 28, justifyContent: 'center', width: 28 },
    input: {
      ...typography('Body', 200),
      borderBottomRightRadius: 3,
      borderTopRightRadius: 3,
      color: centerChannelColor,
      flex: 1,
      minWidth: 0,
      outlineColor: buttonBg,
      paddingHorizontal: 16,
    },
  };
});
