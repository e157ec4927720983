import type { PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import type { SqlValue } from './protocol';

/** Holds the cells of several ordinary rows. */
const ROOM = 65_536;

type Bind = (statement: PreparedStatement, values: readonly SqlValue[]) => void;

/**
 * The package asks for memory for each text that it binds. So the plain ones of a statement are written side by side into room
 * that was asked for once, where they stay until the next statement: this one has to be reset by then, its bindings cleared.
 */
export function createBinder({ wasm }: Sqlite3Static): Bind {
  const { sqlite3_bind_text: bindText } = wasm.exports;
  const room = wasm.alloc(ROOM);

  /** Whether the text fits there, and each of its characters is a byte. */
  function isWritten(text: string, place: number): boolean {
    if (place + text.length > room + ROOM) return false;
    // Asked for each time: where the engine has got more memory meanwhile, the view before shows nothing any more.
    const bytes = wasm.heap8u();
    for (let i = 0; i < text.length; i++) {
      const character = text.charCodeAt(i);
      if (character > 127) return false;
      bytes[place + i] = character;
    }
    return true;
  }

  return (statement, values) => {
    let place = room;
    values.forEach((value, i) => {
      const isHere = typeof value === 'string' && isWritten(value, place);
      // What the engine refuses, the package explains.
      if (isHere && !bindText(statement.pointer, i + 1, place, value.length, 0)) place += value.length;
      else statement.bind(i + 1, value);
    });
  };
}
