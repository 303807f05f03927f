import type { Call, OpenCall } from './call';

/** The names in a path such as "/posts/:post/reactions/:emoji". */
type NamesIn<Path extends string> = Path extends `${string}:${infer Rest}`
  ? Rest extends `${infer Name}/${infer More}`
    ? Name | NamesIn<More>
    : Rest
  : never;

export type Handler = (call: Call) => unknown;
export type OpenHandler = (call: OpenCall) => unknown;

/** Routes such as "GET /teams/:team", for those who are signed in. What a handler gives is sent as JSON. */
export const routes = <Route extends string>(
  table: {
    [Path in Route]: (call: Call<NamesIn<Path>>) => unknown;
  },
): Record<string, Handler> => table;

/** Like `routes`, for requests that need no session. */
export const openRoutes = <Route extends string>(
  table: {
    [Path in Route]: (call: OpenCall<NamesIn<Path>>) => unknown;
  },
): Record<string, OpenHandler> => table;

interface Node<Target> {
  words: Map<string, Node<Target>>;
  name?: { text: string; node: Node<Target> };
  targets: Map<string, Target>; // by method
}

const newNode = <Target>(): Node<Target> => ({ words: new Map(), targets: new Map() });

/** Finds the route of a path. Where a fixed word and a name both fit, the word wins. */
export class Router<Target> {
  readonly #root = newNode<Target>();

  add(route: string, target: Target) {
    const [method = '', path = ''] = route.split(' ');
    let node = this.#root;
    for (const segment of path.split('/').slice(1)) node = branch(node, segment);
    node.targets.set(method, target);
  }

  find(method: string, path: string) {
    const parts: Record<string, string> = {};
    const target = search(this.#root, method, { segments: path.split('/').slice(1), parts });
    return target && { target, parts };
  }
}

function branch<Target>(node: Node<Target>, segment: string): Node<Target> {
  if (segment.startsWith(':')) {
    node.name ??= { text: segment.slice(1), node: newNode() };
    if (node.name.text !== segment.slice(1)) throw new Error(`${segment} is called :${node.name.text} elsewhere`);
    return node.name.node;
  }
  const next = node.words.get(segment) ?? newNode();
  node.words.set(segment, next);
  return next;
}

function search<Target>(
  node: Node<Target>,
  method: string,
  { segments: [segment, ...rest], parts }: { segments: string[]; parts: Record<string, string> },
): Target | undefined {
  if (segment === undefined) return node.targets.get(method);
  const word = node.words.get(segment);
  const found = word && search(word, method, { segments: rest, parts });
  if (found || !node.name) return found;
  parts[node.name.text] = decodeURIComponent(segment);
  return search(node.name.node, method, { segments: rest, parts });
}
