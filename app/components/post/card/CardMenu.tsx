import { useEffect, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { type AutoCompleteSelectorProps, AutoCompleteSelectorView } from '@/components/form/AutoCompleteSelectorView';
import { useMarkdownScope } from '@/components/markdown/markdown_scope';
import { useKept } from '@/hooks/use_store';
import { keyedStore } from '@/state/store';
import type { ApiDialogOption } from '@/types/integration';
import { useControlKey } from './use_control_key';

type PassedOn = 'dataSource' | 'disabled' | 'options' | 'placeholder' | 'teamId';

interface Props extends Pick<AutoCompleteSelectorProps, PassedOn> {
  control: string;
  /** The option that the server has chosen. */
  defaultOption?: ApiDialogOption;
  /** Resolves to whether the choice has arrived. */
  onPick: (option: ApiDialogOption) => Promise<boolean>;
}

/** A field for choosing one option, on its own row among a card's buttons. */
export function CardMenu({ control, defaultOption, onPick, ...field }: Props) {
  const { teammateNameDisplay } = useMarkdownScope();
  const { pick, choose } = usePick({ control, defaultOption, onPick, ...field });
  return (
    <View style={styles.menu}>
      <AutoCompleteSelectorView
        {...field}
        onSelected={(choice) => !Array.isArray(choice) && void choose(choice)}
        shownText={(pick ?? defaultOption)?.text ?? ''}
        teammateNameDisplay={teammateNameDisplay}
      />
    </View>
  );
}

interface MenuPick {
  text: string;
  /** What the server had chosen until then. */
  former?: string;
  isOnItsWay: boolean;
}

const NONE: readonly MenuPick[] = [];
/**
 * What was chosen in menus, the latest last: a choice that fails gives way to the one before.
 *
 * @internal
 */
export const picks = keyedStore(NONE);

/** A choice shows at once, until it fails, the server chooses something else, or an edit takes the option away. */
function usePick({ control, defaultOption, onPick, dataSource, options }: Props) {
  const key = useControlKey(control);
  const all = useKept(picks, key)[0];
  const keep = (some: readonly MenuPick[]) => picks.set(key, some.length ? some : NONE);
  const valid = all.filter(
    ({ text, former, isOnItsWay }) =>
      (isOnItsWay || former === defaultOption?.value) &&
      (dataSource || options?.some((option) => option.text === text)),
  );
  const byServer = useRef<string>(undefined); // which may change while one chooses
  useEffect(() => {
    byServer.current = defaultOption?.value;
    if (valid.length < all.length) keep(valid); // or they would show again once the server returns to its former choice
  });

  async function choose({ text, value }: ApiDialogOption) {
    const pick = { text, former: byServer.current, isOnItsWay: true };
    keep([...picks.get(key), pick]);
    const hasArrived = await onPick({ text, value });
    const others = picks.get(key);
    const place = others.indexOf(pick);
    if (place < 0) return; // a later one has arrived already
    const later = others.slice(place + 1);
    if (!hasArrived) keep([...others.slice(0, place), ...later]);
    else keep(value === byServer.current ? later : [{ ...pick, isOnItsWay: false }, ...later]);
  }
  return { pick: valid.at(-1), choose };
}

// The negative margin removes the space that a form has below each field.
const styles = StyleSheet.create({ menu: { marginBottom: -12, width: '100%' } });
