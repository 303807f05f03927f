// `webkit_proxy.ts` puts this in front of a worker. WebKit's GTK port can't make access handles, which Safari can. This
// stand-in holds a file in memory and stores it after each change; it proves nothing about SQLite on Safari's files.
{
  let storing = Promise.resolve();

  // Hold a worker's messages back until all changes are stored: what it reports as done must be on the disk.
  const post = postMessage.bind(globalThis);
  globalThis.postMessage = (/** @type {unknown} */ message) => void storing.then(() => post(message));

  /** @param {ArrayBufferView} view */
  const bytesOf = (view) => new Uint8Array(view.buffer, view.byteOffset, view.byteLength);

  /** @this {FileSystemFileHandle} */
  async function createSyncAccessHandle() {
    let bytes = new Uint8Array(await (await this.getFile()).arrayBuffer());
    let isChanged = false;
    const store = async () => {
      isChanged = false;
      const content = bytes.slice();
      const writable = await this.createWritable();
      await writable.write(content);
      await writable.close();
    };
    /** @param {number} size */
    const change = (size) => {
      if (size !== bytes.length) {
        const old = bytes.subarray(0, size);
        bytes = new Uint8Array(size);
        bytes.set(old);
      }
      if (!isChanged) storing = storing.then(store);
      isChanged = true;
    };
    return {
      getSize: () => bytes.length,
      truncate: change,
      /** @param {ArrayBufferView} view @param {{ at: number }} place */
      read(view, { at }) {
        const part = bytes.subarray(at, at + view.byteLength);
        bytesOf(view).set(part);
        return part.length;
      },
      /** @param {ArrayBufferView} view @param {{ at: number }} place */
      write(view, { at }) {
        change(Math.max(bytes.length, at + view.byteLength));
        bytes.set(bytesOf(view), at);
        return view.byteLength;
      },
      flush() {},
      close() {},
    };
  }

  Object.assign(FileSystemFileHandle.prototype, { createSyncAccessHandle });
}
