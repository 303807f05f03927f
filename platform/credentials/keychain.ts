/**
 * Secret texts by name, encrypted with a key that the browser uses but reveals to no script. Pages and the service
 * worker share them.
 */
const DATABASE = 'credentials';
const KEYS = 'keys';
const SECRETS = 'secrets';

interface Sealed {
  iv: Uint8Array<ArrayBuffer>;
  data: ArrayBuffer;
}

type Value = string | undefined;

/**
 * Values that were read or set here. A new value is returned from the moment it is set, while it is still being stored.
 */
const values = new Map<string, Promise<Value>>();
let storing: Promise<unknown> = Promise.resolve();

export function readSecret(name: string) {
  let value = values.get(name);
  if (!value) {
    value = load(name);
    remember(name, value);
  }
  return value;
}

/** Replaces a value by what `change` returns; `undefined` removes it. Changes are stored in the order of the calls. */
export async function changeSecret(name: string, change: (value: Value) => Value) {
  const value = readSecret(name).then(change);
  remember(name, value);
  const stored = storing.catch(() => {}).then(async () => store(name, await value));
  storing = stored;
  await stored;
}

export async function secretNames() {
  await storing.catch(() => {});
  return (await read(SECRETS, (secrets) => secrets.getAllKeys())).map(String);
}

export async function allStored() {
  await storing;
}

/** The service worker calls this when a page has changed a secret, and reads it anew. */
export const forgetSecrets = () => values.clear();

function remember(name: string, value: Promise<Value>) {
  values.set(name, value);
  value.catch(() => values.get(name) === value && values.delete(name));
}

async function load(name: string) {
  const sealed: Sealed | undefined = await read(SECRETS, (secrets) => secrets.get(name));
  if (!sealed) return undefined;
  const key = await encryptionKey();
  try {
    return new TextDecoder().decode(await crypto.subtle.decrypt(cipher(name, sealed.iv), key, sealed.data));
  } catch {
    return undefined; // damaged, or its key was lost: nobody will ever read it
  }
}

async function store(name: string, value: Value) {
  if (value === undefined) {
    await write(SECRETS, (secrets) => secrets.delete(name));
    return;
  }
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const data = await crypto.subtle.encrypt(cipher(name, iv), await encryptionKey(), new TextEncoder().encode(value));
  await write(SECRETS, (secrets) => secrets.put({ iv, data } satisfies Sealed, name));
}

/** The cipher includes the name, so a value that is copied to another name can't be decrypted. */
const cipher = (name: string, iv: Uint8Array<ArrayBuffer>) => ({
  name: 'AES-GCM',
  iv,
  additionalData: new TextEncoder().encode(name),
});

let key: Promise<CryptoKey> | undefined;

function encryptionKey() {
  key ??= findOrMakeKey().catch((error) => {
    key = undefined;
    throw error;
  });
  return key;
}

async function findOrMakeKey(): Promise<CryptoKey> {
  const find = () => read(KEYS, (keys) => keys.get('encryption'));
  const stored = await find();
  if (stored instanceof CryptoKey) return stored;
  const isExtractable = false;
  const method = { name: 'AES-GCM', length: 256 };
  const made = await crypto.subtle.generateKey(method, isExtractable, ['encrypt', 'decrypt']);
  try {
    const isDamaged = stored !== undefined;
    await write(KEYS, (keys) => (isDamaged ? keys.put(made, 'encryption') : keys.add(made, 'encryption')));
    return made;
  } catch (error) {
    // A page and the service worker may both get here. Then both use the key that was stored first.
    const first = await find();
    if (first instanceof CryptoKey) return first;
    throw error;
  }
}

let database: Promise<IDBDatabase> | undefined;

type Work<Answer> = (table: IDBObjectStore) => IDBRequest<Answer>;
const read = <Answer>(table: string, work: Work<Answer>) => transact('readonly', table, work);
const write = <Answer>(table: string, work: Work<Answer>) => transact('readwrite', table, work);

/**
 * Makes one request, and ends its transaction in the same breath. WebKit freezes a page that is left, and the next page
 * would wait forever for a transaction that is still open there.
 */
async function transact<Answer>(mode: IDBTransactionMode, table: string, work: Work<Answer>) {
  database ??= openDatabase().catch((error) => {
    database = undefined;
    throw error;
  });
  const transaction = (await database).transaction(table, mode);
  const request = work(transaction.objectStore(table));
  transaction.commit();
  return new Promise<Answer>((resolve, reject) => {
    transaction.oncomplete = () => resolve(request.result);
    transaction.onabort = () => reject(request.error ?? transaction.error);
  });
}

async function openDatabase() {
  const { document: page } = globalThis as { document?: unknown } as { document?: Page };
  if (page && !(await hasDatabase())) await makeDatabase(page);
  const opened = await openIn(indexedDB);
  opened.onclose = () => {
    database = undefined; // the browser closed it by itself; the next request opens it again
  };
  return opened;
}

const hasDatabase = async () => (await indexedDB.databases?.())?.some(({ name }) => name === DATABASE);

/**
 * What this module needs of `document`. It can't name the browser's own type: the service worker, which has no
 * document, uses this module too.
 */
interface Page {
  documentElement: { appendChild(frame: Frame): void };
  createElement(name: 'iframe'): Frame;
}

interface Frame {
  contentWindow: { indexedDB: IDBFactory } | null;
  hidden: boolean;
  remove(): void;
}

/**
 * Makes the database in a frame. When the user leaves the page, the frame is removed, which cancels the work. Else
 * WebKit could freeze the page while it makes the database, and the next page would wait for that forever.
 */
async function makeDatabase(page: Page) {
  const frame = page.createElement('iframe');
  frame.hidden = true;
  page.documentElement.appendChild(frame);
  addEventListener('pagehide', () => frame.remove(), { once: true });
  try {
    (await openIn(frame.contentWindow?.indexedDB ?? indexedDB)).close();
  } finally {
    frame.remove();
  }
}

function openIn(factory: IDBFactory) {
  const request = factory.open(DATABASE, 1);
  request.onupgradeneeded = () => {
    request.result.createObjectStore(KEYS);
    request.result.createObjectStore(SECRETS);
  };
  return new Promise<IDBDatabase>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}
