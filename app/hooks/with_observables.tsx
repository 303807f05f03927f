import { useMissingPart } from '@platform/navigation/whole_view';
import { type ComponentType, useLayoutEffect, useRef, useState } from 'react';
import type { Observable } from 'rxjs';
import type { Database } from '@/database/objects/database';
import { logError } from '@/utils/log';
import { useDatabase } from './database_context';
import { cancelUpdate, updateInFrame } from './frame';

type Streams = Record<string, Observable<unknown>>;
type Values<S extends Streams> = { [Name in keyof S]: S[Name] extends Observable<infer Value> ? Value : never };
/** Turns into a type error at the call when the view's props don't accept the observed values. */
type Takes<ViewProps, Observed> =
  Observed extends Pick<ViewProps, keyof ViewProps & keyof Observed> ? unknown : { observedValuesDontFit: Observed };

/**
 * Makes a component that passes the newest values of some streams to a view. `getStreams` creates them from the
 * database in scope and the props in `names`. Until every stream has a value, `Waiting` is drawn, or nothing. After one
 * of the named props changes, the view keeps its old props until all new streams have values.
 *
 * Records change in place: an emission may hold the same object as before. Never wrap the view in `memo`, which would
 * skip it.
 */
export const withObservables =
  <S extends Streams, Name extends string = never, Given extends { [N in Name]?: unknown } = Record<Name, string>>(
    names: readonly Name[],
    getStreams: (props: Given & { database: Database }) => S,
  ) =>
  <ViewProps extends object>(
    View: ComponentType<ViewProps> & Takes<ViewProps, Values<S>>,
    Waiting?: ComponentType<NoInfer<Omit<ViewProps, keyof S>>>,
  ) => {
    type Props = Omit<ViewProps, keyof S> & Omit<Given, 'database' | keyof S>;

    function Observing(props: Props) {
      const database = useDatabase();
      const given = { ...props, database } as unknown as Given & { database: Database };
      const watched = [database, ...names.map((name) => given[name])];
      const values = useNewestValues(database, () => getStreams(given), watched);
      const drawn = useRef<ViewProps>(undefined);
      if (values) drawn.current = { ...props, ...values } as unknown as ViewProps;
      useMissingPart(!drawn.current);
      const Drawing: ComponentType<ViewProps> = View;
      if (drawn.current) return <Drawing {...drawn.current} />;
      return Waiting ? <Waiting {...props} /> : null;
    }
    Observing.displayName = `Observing(${View.displayName ?? View.name})`;
    return Observing;
  };

/** Returns undefined until every stream for the current `watched` values has emitted. */
function useNewestValues<S extends Streams>(database: Database, getStreams: () => S, watched: readonly unknown[]) {
  const [newest, setNewest] = useState<{ values: Values<S>; watched: readonly unknown[] }>();

  // biome-ignore lint/correctness/useExhaustiveDependencies: `watched` holds all that `getStreams` reads.
  useLayoutEffect(() => {
    const streams = Object.entries(getStreams());
    const values = new Map<string, unknown>();
    const update = () => setNewest({ values: Object.fromEntries(values) as Values<S>, watched });
    let isComplete = false;

    const subscriptions = streams.map(([name, stream]) =>
      stream.subscribe({
        next(value) {
          values.set(name, value);
          if (isComplete) updateInFrame(update);
          else if (values.size === streams.length) {
            isComplete = true;
            update();
          }
        },
        // At a logout the database is closed before the screens are removed, which isn't worth logging.
        error: (error) => database.closed || logError(`Unable to observe ${name}`, error),
      }),
    );
    return () => {
      cancelUpdate(update);
      for (const subscription of subscriptions) subscription.unsubscribe();
    };
  }, [...watched]);

  const isCurrent = newest?.watched.every((value, index) => Object.is(value, watched[index]));
  return isCurrent ? newest?.values : undefined;
}
