import type { PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import type { SqlValue } from './protocol';

/** In bytes. It is enough for the values of several ordinary rows. */
const BUFFER_SIZE = 65_536;

type Bind = (statement: PreparedStatement, values: readonly SqlValue[]) => void;

/**
 * Is faster than `bind` of the SQLite package, which allocates memory for each text. Here, all texts share one buffer.
 * So reset the statement and clear its bindings before the next call.
 */
export function createBinder({ wasm }: Sqlite3Static): Bind {
  const { sqlite3_bind_text: bindText } = wasm.exports;
  const buffer = wasm.alloc(BUFFER_SIZE);

  /** Returns false if the text doesn't fit into the buffer, or has a character that takes more than one byte. */
  function writeAsciiText(text: string, address: number): boolean {
    if (address + text.length > buffer + BUFFER_SIZE) return false;
    // Get the memory view each time, because it becomes invalid when SQLite enlarges its memory.
    const bytes = wasm.heap8u();
    for (let i = 0; i < text.length; i++) {
      const characterCode = text.charCodeAt(i);
      if (characterCode > 127) return false;
      bytes[address + i] = characterCode;
    }
    return true;
  }

  return (statement, values) => {
    let address = buffer;
    values.forEach((value, i) => {
      const isInBuffer = typeof value === 'string' && writeAsciiText(value, address);
      // `bindText` returns an error code. If it isn't 0, the slower function of the package throws a helpful error.
      if (isInBuffer && !bindText(statement.pointer, i + 1, address, value.length, 0)) address += value.length;
      else statement.bind(i + 1, value);
    });
  };
}
