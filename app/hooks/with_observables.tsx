import { type ComponentType, useLayoutEffect, useRef, useState } from 'react';
import type { Observable } from 'rxjs';
import type { Database } from '@/database/objects/database';
import { logError } from '@/utils/log';
import { useDatabase } from './database_context';
import { cancelUpdate, updateInFrame } from './frame';

type Streams = Record<string, Observable<unknown>>;
type Values<S extends Streams> = { [Name in keyof S]: S[Name] extends Observable<infer Value> ? Value : never };
/** Nothing more to ask where the view can take what is observed. */
type Takes<ViewProps, Observed> =
  Observed extends Pick<ViewProps, keyof ViewProps & keyof Observed> ? unknown : { observedValuesDontFit: Observed };

/**
 * Gives a view what it shows: the newest values of some streams, made from the database in scope and the props that
 * are named. Draws `Waiting`, or nothing, until all have a value; for other props, what was drawn until then stays.
 *
 * Records change in place, so the view is drawn anew for each emission, if only with the same record. Never make a
 * `memo` of it.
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
      const Drawing: ComponentType<ViewProps> = View;
      if (drawn.current) return <Drawing {...drawn.current} />;
      return Waiting ? <Waiting {...props} /> : null;
    }
    Observing.displayName = `Observing(${View.displayName ?? View.name})`;
    return Observing;
  };

/** Nothing until every stream for the watched values has emitted. */
function useNewestValues<S extends Streams>(database: Database, getStreams: () => S, watched: readonly unknown[]) {
  const [newest, setNewest] = useState<{ values: Values<S>; watched: readonly unknown[] }>();

  // biome-ignore lint/correctness/useExhaustiveDependencies: the watched values say which streams they are.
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
        // At a logout the database goes before the screens do.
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
