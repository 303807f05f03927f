/*
 * Lays out settings as a block with an optional heading, the children and an optional footer. A
 * heading or footer appears if its message is given and not disabled. The caller's text styles
 * come after the theme's, so they win where both set the same property.
 */
import { type ReactNode, useId } from 'react';
import { type LayoutChangeEvent, type StyleProp, type TextStyle, View, type ViewStyle } from 'react-native';
import { FormattedText, type MessageValues } from '@/components/formatted/FormattedText';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Message {
  id: string;
  defaultMessage: string;
  values?: MessageValues;
}

interface Props {
  children: ReactNode;
  headerText?: Message;
  footerText?: Message;
  /**
   * Hides the heading even if `headerText` is given, so a caller can switch it off without
   * dropping the message.
   */
  disableHeader?: boolean;
  disableFooter?: boolean;
  headerStyles?: StyleProp<TextStyle>;
  footerStyles?: StyleProp<TextStyle>;
  containerStyles?: StyleProp<ViewStyle>;
  onLayout?: (event: LayoutChangeEvent) => void;
}

/** A group of settings with a heading above and a note below. */
export function SettingBlock({ children, headerText, footerText, containerStyles, onLayout, ...rest }: Props) {
  const styles = getStyleSheet(useTheme());
  // Ties the heading to the group below, so that a screen reader can announce it as the group's
  // name. `useId` keeps the ids of several blocks on a screen apart.
  const headerId = useId();
  // The group's role and label depend on this as well. Otherwise `aria-labelledby` would point to
  // a heading that isn't rendered.
  const hasHeader = headerText && !rest.disableHeader;
  return (
    <View style={styles.block} {...(onLayout && { onLayout })}>
      {hasHeader && (
        <FormattedText
          {...headerText}
          nativeID={headerId}
          role="heading"
          aria-level={2}
          style={[styles.header, rest.headerStyles]}
        />
      )}
      <View {...(hasHeader && { role: 'group', 'aria-labelledby': headerId })} style={containerStyles}>
        {children}
      </View>
      {footerText && !rest.disableFooter && (
        <FormattedText {...footerText} style={[styles.footer, rest.footerStyles]} />
      )}
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  block: { marginBottom: 30 },
  header: {
    ...typography('Heading', 300, 'SemiBold'),
    color: centerChannelColor,
    marginBottom: 8,
    marginLeft: 20,
    marginRight: 15,
    marginTop: 12,
  },
  footer: {
    ...typography('Body', 75),
    color: changeOpacity(centerChannelColor, 0.5),
    marginHorizontal: 20,
    marginTop: 10,
  },
}));
