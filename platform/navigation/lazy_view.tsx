import { type ComponentType, useEffect, useState } from 'react';
import { useMissingPart } from './whole_view';

/**
 * A part of a screen whose code loads when it is first drawn, or ahead with `load`. Until then `Waiting` is drawn, or
 * nothing. It doesn't suspend, since React keeps a fallback for 300 ms, however soon the code comes.
 */
export function lazyView<Props extends object>(
  fetchCode: () => Promise<ComponentType<Props>>,
  Waiting?: ComponentType,
) {
  let code: ComponentType<Props> | undefined;
  let loading: Promise<void> | undefined;

  const load = () => {
    loading ??= fetchCode().then(
      (loaded) => {
        code = loaded;
      },
      (error) => {
        loading = undefined; // so that the next try loads the code again
        throw error;
      },
    );
    return loading;
  };

  function LazyView(props: Props) {
    const [failure, setFailure] = useState<{ error?: unknown }>();
    const Loaded = code;
    useMissingPart(!Loaded);
    useEffect(() => {
      if (!code)
        load().then(
          () => setFailure({}),
          (error) => setFailure({ error }),
        );
    }, []);
    if (failure?.error) throw failure.error;
    if (Loaded) return <Loaded {...props} />;
    return Waiting ? <Waiting /> : null;
  }
  return Object.assign(LazyView, { load });
}
