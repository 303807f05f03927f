/*
 * Draws a single line that opens when somebody types and closes when nobody does. `useTypingNames`
 * supplies the names for the channel or thread, and their number decides between no text, the
 * singular message and the plural one. The outer view stays mounted without names, so that its
 * height can glide between 0 and the open height.
 */
import { memo } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import { TYPING_HEIGHT } from '@/constants/post_draft';
import { useTextScale } from '@/hooks/device';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { useTypingNames } from './use_typing_names';

const ONE = { id: t('msg_typing.isTyping'), defaultMessage: '{user} is typing...' };
const SEVERAL = { id: t('msg_typing.areTyping'), defaultMessage: '{users} and {last} are typing...' };

/** Says who else is typing in the channel or thread. */
export const Typing = memo(function Typing({ channelId, rootId }: { channelId: string; rootId: string }) {
  const intl = useIntl();
  const styles = getStyleSheet(useTheme());
  const names = useTypingNames(channelId, rootId);
  // Follows the text scale, because the line hides what overflows: at a scale of 1.5 it opens to
  // one and a half times `TYPING_HEIGHT`.
  const openHeight = TYPING_HEIGHT * useTextScale();
  return (
    <View style={[styles.line, { height: names.length ? openHeight : 0 }]}>
      {names.length > 0 && (
        <Text numberOfLines={1} style={styles.text}>
          {typingText(intl, names)}
        </Text>
      )}
    </View>
  );
});

/**
 * Needs at least one name, which the caller ensures. For ann, bob and cid, `users` becomes "ann,
 * bob" and `last` becomes "cid"; with two names, `users` is just the first.
 */
function typingText({ formatMessage }: IntlShape, names: readonly string[]) {
  if (names.length === 1) return formatMessage(ONE, { user: names[0] });
  return formatMessage(SEVERAL, { users: names.slice(0, -1).join(', '), last: names.at(-1) });
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  line: {
    flexShrink: 1000, // in a low window it gives way before the text field does
    marginBottom: 4,
    overflow: 'hidden',
    transitionDuration: '300ms',
    transitionProperty: 'height',
  },
  text: { ...typography('Body', 75), color: changeOpacity(centerChannelColor, 0.7), paddingHorizontal: 12 },
}));
