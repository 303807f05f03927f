import { relative } from 'node:path';
import { build, type Plugin, type Rolldown, type UserConfig } from 'vite';

/**
 * What the app opens one after the other, with the modules that are asked for by `import()` then. All that such a step
 * needs, and no step before it has, comes in one file.
 */
const STEPS = {
  start: ['app/init/main.tsx'],
  login: ['app/client/rest/client.ts', 'app/screens/login/Login.tsx'],
  home: [
    'app/client/rest/client.ts',
    'app/database/manager/server_database.ts',
    'app/init/open_server.ts',
    'app/screens/home/Home.tsx',
  ],
  emoji: ['app/utils/emoji/emoji.ts'],
  channel: ['app/screens/channel/Channel.tsx', 'app/screens/channel/read_ahead.ts', 'app/screens/thread/Thread.tsx'],
  tabs: [
    'app/screens/home/account/Account.tsx',
    'app/screens/home/recent_mentions/RecentMentions.tsx',
    'app/screens/home/saved_messages/SavedMessages.tsx',
    'app/screens/home/search/Search.tsx',
  ],
};

type Step = keyof typeof STEPS;

/** The steps that are over when one begins. */
const BEFORE: Record<Step, readonly Step[]> = {
  start: [],
  login: ['start'],
  home: ['start'],
  emoji: ['start', 'home'],
  channel: ['start', 'home', 'emoji'],
  tabs: ['start', 'home', 'emoji', 'channel'],
};

/** Plugins that write or change what a build has made. */
const FINISHING = ['notices', 'offline-app', 'start-steps'];

/** Finds out by a first build, of which nothing is kept, what each step needs. Fails on a circle between files. */
export function startSteps(): Plugin {
  return {
    name: 'start-steps',
    apply: (_, { command, isSsrBuild }) => command === 'build' && !isSsrBuild,
    async config(config) {
      const fileOf = await assignModules(config);
      const group = {
        name: (id: string) => fileOf.get(id) ?? null,
        debugName: 'start steps',
        includeDependenciesRecursively: false,
      };
      return { build: { rolldownOptions: { output: { codeSplitting: { groups: [group] } } } } };
    },
    transformIndexHtml: { order: 'post', handler: largestFirst },
    generateBundle(_, bundle) {
      const circle = findCircle(bundle);
      if (circle) this.error(`These files import each other, and may fail at their start: ${circle.join(' → ')}`);
    },
  };
}

/**
 * Browsers ask for the files in the order in which the page names them. The first request uses the connection that
 * brought the page; the others need new ones, which on a slow line come late.
 */
const largestFirst = (html: string) =>
  html.replace(/(<script type="module".*?)(<link rel="modulepreload"[^>]*\/start-[^>]*>\s*)/s, '$2$1');

/** Gives the name of the file for each module that a step needs. The page's own script stays apart: it opens the app. */
async function assignModules({ build: options, plugins = [], ...config }: UserConfig) {
  const first = await build({
    ...config,
    configFile: false,
    logLevel: 'error',
    plugins: plugins.filter((plugin) => !(plugin && 'name' in plugin && FINISHING.includes(plugin.name))),
    build: { ...options, minify: false, write: false, rolldownOptions: { input: 'index.html' } },
  });
  const { output } = first as Rolldown.RolldownOutput;
  const chunks = new Map(output.flatMap((file) => (file.type === 'chunk' ? [[file.fileName, file] as const] : [])));
  const needs = new Map<string, Set<Step>>();
  for (const [step, roots] of Object.entries(STEPS) as [Step, string[]][]) {
    for (const root of roots) {
      const chunk = [...chunks.values()].find(({ moduleIds }) => moduleIds.some((id) => relative('', id) === root));
      if (!chunk) throw new Error(`"${root}" isn't in the app any more`);
      for (const id of modulesOf(chunk, chunks)) needs.set(id, (needs.get(id) ?? new Set()).add(step));
    }
  }
  const shared = [...needs].filter(([id]) => !/\.html|app.init.main\.tsx$/.test(id));
  return new Map(shared.map(([id, steps]) => [id, fileFor(steps)]));
}

function modulesOf(chunk: Rolldown.OutputChunk, chunks: ReadonlyMap<string, Rolldown.OutputChunk>) {
  const reached = new Set([chunk]);
  for (const { imports } of reached) {
    for (const name of imports) {
      const imported = chunks.get(name);
      if (imported) reached.add(imported);
    }
  }
  return [...reached].flatMap(({ moduleIds }) => moduleIds);
}

const fileFor = (steps: ReadonlySet<Step>) =>
  [...steps].filter((step) => !BEFORE[step].some((earlier) => steps.has(earlier))).join('_');

function findCircle(bundle: Rolldown.OutputBundle): string[] | undefined {
  const done = new Set<string>();
  const search = (name: string, path: string[]): string[] | undefined => {
    if (path.includes(name)) return [...path.slice(path.indexOf(name)), name];
    const file = bundle[name];
    if (done.has(name) || file?.type !== 'chunk') return undefined;
    for (const imported of file.imports) {
      const circle = search(imported, [...path, name]);
      if (circle) return circle;
    }
    done.add(name);
    return undefined;
  };
  for (const name of Object.keys(bundle)) {
    const circle = search(name, []);
    if (circle) return circle;
  }
  return undefined;
}
