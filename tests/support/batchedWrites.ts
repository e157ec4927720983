interface OpenFile {
  write(bytes: ArrayBufferView, place?: { at?: number }): number;
  read(): unknown;
  flush(): unknown;
  truncate(): unknown;
  getSize(): unknown;
  close(): unknown;
}

/**
 * The files of a journey's browser lie with another of its processes, and each write waits for that: on a busy machine half
 * of a sign-in. So writes are collected until somebody relies on them, and what is adjacent goes as one.
 */
function writeTogether(): void {
  const files = (globalThis as { FileSystemSyncAccessHandle?: { prototype: OpenFile } }).FileSystemSyncAccessHandle
    ?.prototype;
  if (!files) return;
  const { write } = files;
  const waiting = new Map<OpenFile, { at: number; bytes: Uint8Array }[]>();

  function settle(file: OpenFile): void {
    const parts = waiting.get(file) ?? [];
    waiting.delete(file);
    const runs: { at: number; end: number }[] = [];
    for (const { at, bytes } of parts.toSorted((a, b) => a.at - b.at)) {
      const last = runs.at(-1);
      if (last && at <= last.end) last.end = Math.max(last.end, at + bytes.length);
      else runs.push({ at, end: at + bytes.length });
    }
    for (const run of runs) {
      const whole = new Uint8Array(run.end - run.at);
      for (const { at, bytes } of parts) if (at >= run.at && at < run.end) whole.set(bytes, at - run.at);
      if (write.call(file, whole, run) < whole.length) throw new DOMException('No room.', 'QuotaExceededError');
    }
  }

  files.write = function (bytes, { at = 0 } = {}) {
    const own = new Uint8Array(bytes.buffer, bytes.byteOffset, bytes.byteLength).slice();
    waiting.set(this, [...(waiting.get(this) ?? []), { at, bytes: own }]);
    return own.length;
  };
  for (const name of ['read', 'flush', 'truncate', 'getSize', 'close'] as const) {
    const own = files[name] as (...args: unknown[]) => unknown;
    files[name] = function (this: OpenFile, ...args: unknown[]) {
      settle(this);
      return own.apply(this, args);
    };
  }
}

export const batchedWritesScript = `(${writeTogether})();\n`;
