interface OpenFile {
  write(bytes: ArrayBufferView, options?: { at?: number }): number;
  read(): unknown;
  flush(): unknown;
  truncate(): unknown;
  getSize(): unknown;
  close(): unknown;
}

/**
 * In journeys, the browser keeps its files in another process, and each write waits for that process: on a busy
 * machine, this takes half the time of a sign-in. So writes are collected until the engine reads or flushes the file,
 * and adjacent ones are joined. Runs in the worker of the database.
 */
function batchWrites(): void {
  const files = (globalThis as { FileSystemSyncAccessHandle?: { prototype: OpenFile } }).FileSystemSyncAccessHandle
    ?.prototype;
  if (!files) return;
  const { write: writeNow } = files;
  const pendingWrites = new Map<OpenFile, { at: number; bytes: Uint8Array }[]>();

  function flushPendingWrites(file: OpenFile): void {
    const writes = pendingWrites.get(file) ?? [];
    pendingWrites.delete(file);
    const ranges: { at: number; end: number }[] = [];
    for (const { at, bytes } of writes.toSorted((a, b) => a.at - b.at)) {
      const lastRange = ranges.at(-1);
      if (lastRange && at <= lastRange.end) lastRange.end = Math.max(lastRange.end, at + bytes.length);
      else ranges.push({ at, end: at + bytes.length });
    }
    for (const range of ranges) {
      const content = new Uint8Array(range.end - range.at);
      // In the order of the writes, because a later one may replace a part of an earlier one.
      for (const { at, bytes } of writes) if (at >= range.at && at < range.end) content.set(bytes, at - range.at);
      if (writeNow.call(file, content, range) < content.length)
        throw new DOMException('No room.', 'QuotaExceededError');
    }
  }

  files.write = function (bytes, { at = 0 } = {}) {
    // The engine reuses its memory, so copy the bytes.
    const copy = new Uint8Array(bytes.buffer, bytes.byteOffset, bytes.byteLength).slice();
    pendingWrites.set(this, [...(pendingWrites.get(this) ?? []), { at, bytes: copy }]);
    return copy.length;
  };
  for (const name of ['read', 'flush', 'truncate', 'getSize', 'close'] as const) {
    const originalMethod = files[name] as (...args: unknown[]) => unknown;
    files[name] = function (this: OpenFile, ...args: unknown[]) {
      flushPendingWrites(this);
      return originalMethod.apply(this, args);
    };
  }
}

export const batchedWritesScript = `(${batchWrites})();\n`;
