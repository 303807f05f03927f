/*
 * Centres a picture, a name and, if given, a text and a button on a surface that takes presses
 * itself. It keeps no state: the caller leaves out `text` or `button` to hide them.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text } from 'react-native';
import { Button } from '@/components/Button';
import { Preferences } from '@/constants';
import { typography } from '@/theme/typography';

interface Props {
  /** An icon or a poster. */
  picture: ReactNode;
  name: string;
  text?: string;
  /**
   * Spread into `Button` as it is, so the keys must be names of its props.
   */
  button?: { text: string; disabled: boolean; onPress: () => void };
  /** Called for a press anywhere except on the button. */
  onTap: () => void;
}

/** The page of a file that can't be shown itself. */
export function PageNotice({ picture, name, text, button, onTap }: Props) {
  // The negative `tabIndex` keeps the page-wide surface out of the tab order, so the Tab key skips
  // it.
  return (
    <Pressable onPress={onTap} tabIndex={-1} style={styles.page} testID="gallery.page_notice">
      {picture}
      <Text numberOfLines={2} style={styles.name}>
        {name}
      </Text>
      {text && <Text style={styles.text}>{text}</Text>}
      {button && <Button {...button} theme={Preferences.THEMES.onyx} size="lg" buttonContainerStyle={styles.button} />}
    </Pressable>
  );
}

/**
 * Spread after the typography, so these values win over equal keys there.
 */
const line = { color: '#fff', marginTop: 8, maxWidth: 600, paddingHorizontal: 24, textAlign: 'center' } as const;

const styles = StyleSheet.create({
  page: { alignItems: 'center', cursor: 'auto', inset: 0, justifyContent: 'center', position: 'absolute' },
  name: { ...typography('Body', 200, 'SemiBold'), ...line, width: '100%' },
  text: { ...typography('Body', 100, 'SemiBold'), ...line, opacity: 0.64 },
  button: { marginTop: 16 },
});
