import { StyleSheet, View } from 'react-native';
import { type Observable, takeWhile } from 'rxjs';
import { type AutoCompleteSelectorProps, AutoCompleteSelectorView } from '@/components/form/AutoCompleteSelectorView';
import { useMarkdownScope } from '@/components/markdown/markdown_scope';
import { useKept } from '@/hooks/use_store';
import { OpenLists } from '@/state/open_lists';
import { keyedStore } from '@/state/store';
import type { DialogOption } from '@/types/integration';
import { emptyFunction } from '@/utils/general';
import { useControlKey } from './use_control_key';

type PassedOn = 'dataSource' | 'disabled' | 'options' | 'placeholder' | 'teamId';

interface Props extends Pick<AutoCompleteSelectorProps, PassedOn> {
  control: string;
  /** The message that has the card. */
  postId: string;
  /** The option that the server has chosen. */
  defaultOption?: DialogOption;
  /** Gives the value that the server has chosen by now, and a stream that emits when that may have changed. */
  server?: { chosen: () => string | undefined; changes: () => Observable<unknown> };
  /** Resolves to whether the choice has arrived. */
  onPick: (option: DialogOption) => Promise<boolean>;
}

/** A field for choosing one option, on its own row among a card's buttons. */
export function CardMenu({ control, postId, defaultOption, server, onPick, ...field }: Props) {
  const { teammateNameDisplay } = useMarkdownScope();
  const { pick, choose } = usePick({ control, postId, server, onPick, ...field });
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

/** Milliseconds in which the next list opens, as on the way from a linked message to its channel. */
const MOVING_MS = 2000;

const NONE: readonly MenuPick[] = [];
/**
 * What was chosen in menus, the latest last: a choice that fails gives way to the one before.
 *
 * @internal
 */
export const picks = keyedStore(NONE);

const keep = (key: string, some: readonly MenuPick[]) => picks.set(key, some.length ? some : NONE);

/**
 * A choice shows at once, until it fails, the server chooses something else or an edit takes the option away. Where the
 * server has chosen nothing, it goes when no open list has the card any more.
 */
function usePick({ control, postId, server, onPick, dataSource, options }: Props) {
  const key = useControlKey(control);
  const byServer = () => server?.chosen();
  const isStanding = ({ former, isOnItsWay }: MenuPick) => isOnItsWay || former === byServer();
  const pick = useKept(picks, key)[0].findLast(
    (one) => isStanding(one) && (dataSource || options?.some(({ text }) => text === one.text)),
  );

  /** The row may be away when the server chooses something else, and then its former choice again. */
  const followServer = () =>
    server
      ?.changes()
      .pipe(takeWhile(() => picks.get(key) !== NONE))
      .subscribe({
        next: () => keep(key, picks.get(key).filter(isStanding)),
        error: emptyFunction,
      });

  /** A menu without a default never tells that the card was rewritten for somebody else's choice. */
  function endWithLists() {
    const endIfGone = () => {
      if (OpenLists.havePost(postId) || picks.get(key).some(({ isOnItsWay }) => isOnItsWay)) return;
      stop();
      picks.reset(key);
    };
    const stop = OpenLists.watch(() => OpenLists.havePost(postId) || setTimeout(endIfGone, MOVING_MS));
  }

  async function choose({ text, value }: DialogOption) {
    const chosen = { text, former: byServer(), isOnItsWay: true };
    keep(key, [...picks.get(key), chosen]);
    followServer();
    if (byServer() === undefined) endWithLists();
    const hasArrived = await onPick({ text, value });
    const others = picks.get(key);
    const place = others.indexOf(chosen);
    if (place < 0) return; // a later one has arrived already
    const later = others.slice(place + 1);
    if (!hasArrived) keep(key, [...others.slice(0, place), ...later]);
    else keep(key, [{ ...chosen, isOnItsWay: false }, ...later].filter(isStanding));
  }
  return { pick, choose };
}

// The negative margin removes the space that a form has below each field.
const styles = StyleSheet.create({ menu: { marginBottom: -12, width: '100%' } });
