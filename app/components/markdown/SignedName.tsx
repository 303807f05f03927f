import { withoutTraps } from '@platform/react_native/traps';
import { StyleSheet, Text } from 'react-native';
import { CJK } from '@/utils/markdown/word_patterns';

/**
 * A name behind its sign, for use inside another text. East Asian texts may break between any two characters: without
 * this, a line could end with the sign.
 */
export function SignedName({ sign, name }: { sign: '#' | '@' | '~'; name: string }) {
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
