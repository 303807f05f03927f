/*
 * Turns lists of property values into captioned drawings of a component. The base lists and the
 * picked lists are merged, expanded into combinations, and each combination is laid over the fixed
 * properties. The caption made from a combination serves as its React key too.
 */
import { type ComponentType, createElement, Fragment, type ReactElement } from 'react';
import { Caption } from './Caption';
import type { Properties } from './property_pickers';

type Lists = Readonly<Record<string, readonly unknown[]>>;

/** Draws a component once for every combination of the listed values. The last list varies fastest. */
export function buildComponent<Props extends object>(
  Component: ComponentType<Props>,
  baseLists: Lists,
  {
    lists,
    fixed,
  }: { lists: readonly (Lists | undefined)[]; fixed: readonly (Partial<Props> | Properties | undefined)[] },
): ReactElement[] {
  // Later lists replace earlier ones of the same name, and Object.assign skips undefined entries,
  // so a picker that has no list to offer may pass undefined.
  const allLists: Lists = Object.assign({}, baseLists, ...lists);
  const common: Props = Object.assign({}, ...fixed);
  return combine(Object.entries(allLists)).map((combination) => {
    const caption = captionOf(combination);
    return (
      <Fragment key={caption}>
        {caption !== '' && <Caption text={caption} />}
        {createElement(Component, { ...common, ...combination })}
      </Fragment>
    );
  });
}

/**
 * Lists a: [1, 2] and b: [3, 4] give a1 b3, a1 b4, a2 b3, a2 b4. The recursion ends in one empty
 * combination, so without lists the component is still drawn once; an empty list leaves no
 * combination at all.
 */
function combine([first, ...others]: [string, readonly unknown[]][]): Properties[] {
  if (!first) return [{}];
  const [name, values] = first;
  const rest = combine(others);
  return values.flatMap((value) => rest.map((combination) => ({ ...combination, [name]: value })));
}

/**
 * Names appear in reverse, since combine puts the later ones in first: a = 1 with b = 3 gives
 * "PROPS: b: 3, a: 1, ". Values that turn into the same string would give equal captions, and so
 * equal keys.
 */
function captionOf(combination: Properties) {
  const pairs = Object.entries(combination).map(([name, value]) => `${name}: ${value}, `);
  return pairs.length ? `PROPS: ${pairs.join('')}` : '';
}
