import { createContext, type ReactNode, use, useMemo } from 'react';
import { StyleSheet } from 'react-native';
import { CustomEmojiView } from '@/components/emoji/CustomEmojiView';
import { Emoji } from '@/components/emoji/Emoji';
import type { CustomEmojiProps } from '@/components/emoji/emoji_props';
import { useTextScale } from '@/hooks/device';

export type CustomEmojis = readonly { id: string; name: string }[];

const CustomContext = createContext({ ids: new Map<string, string>(), isEnabled: false });
const TextScaleContext = createContext(1);

interface ProviderProps {
  customEmojis: CustomEmojis;
  isEnabled: boolean;
  children: ReactNode;
}

/** Provides what the hundreds of emoji in the picker need, so that each needn't subscribe to the store. */
export function PickerEmojiProvider({ customEmojis, isEnabled, children }: ProviderProps) {
  const custom = useMemo(
    () => ({ ids: new Map(customEmojis.map(({ id, name }) => [name, id])), isEnabled }),
    [customEmojis, isEnabled],
  );
  return (
    <CustomContext value={custom}>
      <TextScaleContext value={useTextScale()}>{children}</TextScaleContext>
    </CustomContext>
  );
}

/** Unlike an emoji in a text it doesn't grow with the device's text size, since its cell doesn't either. */
export function PickerEmoji({ name, size }: { name: string; size: number }) {
  return <Emoji Custom={Custom} emojiName={name} size={size / use(TextScaleContext)} textStyle={styles.characters} />;
}

function Custom(props: CustomEmojiProps) {
  const { ids, isEnabled } = use(CustomContext);
  const id = ids.get(props.name);
  return <CustomEmojiView {...props} isEnabled={isEnabled} stored={id ? [{ id }] : []} />;
}

const styles = StyleSheet.create({ characters: { userSelect: 'none', whiteSpace: 'nowrap' } });
