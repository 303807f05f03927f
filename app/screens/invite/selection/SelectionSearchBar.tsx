/*
 * Shows a heading and the text field in which one types whom to invite. The text belongs to the
 * parent: each edit goes out through `onSearchChange` and comes back as `term`. The component
 * itself only remembers whether the field has the focus, for its border.
 */
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { Text, TextInput, View } from 'react-native';
import { columnMargin } from '@/constants/view';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  term: string;
  onSearchChange: (text: string) => void;
}

/**
 * Exported because `Selection` subtracts it to scroll to the field's upper edge. The style below
 * uses the same constant, so the two can't drift apart.
 */
export const FIELD_HEIGHT = 48;

const HEADING = { id: t('invite.sendInvitationsTo'), defaultMessage: 'Send invitations to…' };
const PLACEHOLDER = { id: t('invite.searchPlaceholder'), defaultMessage: 'Type a name or email address…' };

export function SelectionSearchBar({ term, onSearchChange }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const [isFocused, setFocused] = useState(false);
  // As `value` is the term, the field empties when the parent clears it after a pick. Capitals and
  // corrections are turned off because they would alter names and addresses, and "submit" keeps
  // the focus when the return key is pressed.
  return (
    <View style={styles.bar}>
      <Text role="heading" style={styles.heading}>
        {formatMessage(HEADING)}
      </Text>
      <TextInput
        aria-label={formatMessage(HEADING)}
        autoCapitalize="none"
        autoCorrect={false}
        autoFocus
        submitBehavior="submit"
        onBlur={() => setFocused(false)}
        onChangeText={onSearchChange}
        onFocus={() => setFocused(true)}
        placeholder={formatMessage(PLACEHOLDER)}
        placeholderTextColor={changeOpacity(theme.centerChannelColor, 0.64)}
        returnKeyType="search"
        style={[styles.field, isFocused && styles.focused]}
        testID="invite.search_bar_input"
        value={term}
      />
    </View>
  );
}

/**
 * A focused border is 1 thicker and the padding 1 smaller. Both add up to 17 (1 + 16 and 2 + 15),
 * so the text doesn't move sideways.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelColor }) => ({
  bar: { gap: 16, paddingHorizontal: columnMargin(20), paddingTop: 24 },
  heading: { ...typography('Heading', 700, 'SemiBold'), color: centerChannelColor },
  field: {
    ...typography('Body', 200),
    borderColor: changeOpacity(centerChannelColor, 0.16),
    borderRadius: 4,
    borderWidth: 1,
    color: centerChannelColor,
    height: FIELD_HEIGHT,
    outlineStyle: 'none',
    paddingHorizontal: 16,
  },
  focused: { borderColor: buttonBg, borderWidth: 2, paddingHorizontal: 15 },
}));
