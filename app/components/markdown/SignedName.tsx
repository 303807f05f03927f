import { withoutTraps } from '@platform/react_native/traps';
import { StyleSheet, Text } from 'react-native';
import { CJK } from '@/utils/markdown/word_patterns';
import { inOneLine, shorten } from '@/utils/text/characters';

/** What a server tells as a name may have any length, and stand in a text a hundred times. */
const LONGEST_NAME = 64;

/**
 * A name behind its sign, for use inside another text. East Asian texts may break between any two characters: without
 * this, a line could end with the sign.
 */
export function SignedName({ sign, name: given }: { sign: '#' | '@' | '~'; name: string }) {
  const whole = inOneLine(given);
  const name = sign === '#' || whole.length <= LONGEST_NAME ? whole : shorten(whole, LONGEST_NAME);
  const [first = ''] = name;
  if (!CJK.test(first)) return withoutTraps(sign + name);
  return (
    <>
      <Text style={styles.unbroken}>{sign + first}</Text>
      {withoutTraps(name.slice(first.length))}
    </>
  );
}

const styles = StyleSheet.create({ unbroken: { whiteSpace: 'nowrap' } });
