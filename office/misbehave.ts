import { setTimeout as wait } from 'node:timers/promises';

/** An answer as it goes over the wire. */
export interface Wired {
  text: string;
  charset?: BufferEncoding;
  /** What the answer says of itself. */
  type?: string;
  status?: number;
}

const changed = (text: string, change: (tables: Record<string, unknown[]>) => object): string =>
  text.startsWith('{') ? JSON.stringify(change(JSON.parse(text))) : text;

type Cells = Record<string, unknown>;

/** Writes the cells that a pattern names in another way; empty ones stay. */
const rewritten = (text: string, ways: [columns: RegExp, write: (cell: string) => string][]): string =>
  changed(text, (tables) => {
    for (const rows of Object.values(tables) as Cells[][])
      for (const row of rows)
        for (const [columns, write] of ways)
          for (const column of Object.keys(row))
            if (columns.test(column) && row[column] && row[column] !== '0') row[column] = write(String(row[column]));
    return tables;
  });

const forms: [cell: RegExp, write: (cell: string) => string][] = [
  [/^Y$/, () => 'Yes'],
  [/^N$/, () => 'false'],
  [/^\d{4}-\d\d-\d\d$/, (cell) => `${cell}T00:00:00`],
  [/^\d\d:\d\d$/, (cell) => `1900-01-01T${cell}:00.000`],
  [/^\d+\.\d\d$/, (cell) => cell.replace('.', ',')],
  [/^\w/, (cell) => cell.padEnd(30)],
];

/** What databases make of names and cells when nobody tells them otherwise. Codes are a language of their own. */
const inOwnForms = (row: Cells): Cells =>
  Object.fromEntries(
    Object.entries(row).map(([column, cell]) => {
      const [, write] = forms.find(([pattern]) => pattern.test(String(cell ?? ''))) ?? [];
      return [column.toUpperCase(), write ? write(String(cell)) : cell];
    }),
  );

/** Other offices keep to the same protocol, each in its own way. */
export const manners = {
  /** A page that was made by hand ends with a blank line, and says "True". */
  'line ends': (text: string): Wired => ({
    text: `\r\n${text.replace(/^TRUE/, 'True').replace(/^FALSE/, 'False')}\r\n`,
  }),
  'words in quotation marks': (text: string): Wired => ({ text: text.startsWith('{') ? text : JSON.stringify(text) }),
  'Western letters': (text: string): Wired => ({
    text,
    charset: 'latin1',
    type: "text/plain; charset = 'iso-8859-1'",
  }),
  'Western letters, undeclared': (text: string): Wired => ({ text, charset: 'latin1', type: 'text/plain' }),
  'refusals with their status': (text: string): Wired => ({ text, status: text.startsWith('FALSE') ? 403 : 200 }),
  'lines among the items': (text: string): Wired => ({
    text: changed(text, ({ Remcost = [], Reminvent = [], ...others }) => ({
      ...others,
      Remcost: [...Remcost, ...Reminvent],
    })),
  }),
  'lines under their other name': (text: string): Wired => ({
    text: changed(text, ({ Reminvent, ...others }) => ({ ...others, ...(Reminvent && { Inventory: Reminvent }) })),
  }),
  'cells and columns in its own forms': (text: string): Wired => ({
    text: changed(text, (tables) =>
      Object.fromEntries(
        Object.entries(tables).map(([name, rows]) =>
          ['Code', 'Language', 'File', 'GetFile', 'Event'].includes(name)
            ? [name, rows]
            : [name.toUpperCase(), (rows as Cells[]).map(inOwnForms)],
        ),
      ),
    ),
  }),
  'single rows without a list': (text: string): Wired => ({
    text: changed(text, (tables) =>
      Object.fromEntries(Object.entries(tables).map(([name, rows]) => [name, rows.length === 1 ? rows[0] : rows])),
    ),
  }),
};

/** Ways to write what this office has said otherwise before. */
export const spellings = {
  'job numbers in small letters': (text: string): Wired => ({
    text: rewritten(text, [[/^(rpidnumber|rnumber)$/, (cell) => cell.toLowerCase()]]),
  }),
  'keys, answers and checks in its own letters': (text: string): Wired => ({
    text: rewritten(text, [
      [/^(rpidnumber|rnumber)$/, (cell) => `${cell}  `],
      [/^(riid|ddid|raid)$/, (cell) => cell.padStart(10, '0')],
      [/^(raanswer|rcmarktypeall|rcunique)$/, (cell) => cell.toUpperCase()],
    ]),
  }),
};

/** How the office should go wrong: one way each time it is asked, for as many requests as `times` says. */
export interface Mischief {
  /** Stores what came and never answers. */
  lose?: boolean;
  /** Stores what came and answers with half of the text. */
  cut?: boolean;
  /** Stores what came and answers a plain "TRUE", without the keys of new rows. */
  plain?: boolean;
  /** Takes nothing in: a hotel's Wi-Fi answers in its place, with a login page and status 200. */
  page?: boolean;
  /** Takes nothing in and answers with this text, such as "FALSE …", "error …" or "locked". */
  error?: string;
  /** Takes nothing in and answers with this HTTP status. */
  status?: number;
  /** Stores what came, and answers so many milliseconds later, or as soon as the office behaves again. */
  slow?: number;
  /** Nobody there: the connection breaks before anything is taken in. */
  down?: boolean;
  /** Answers as another office would: right, and yet not as this one does. */
  manner?: keyof typeof manners | keyof typeof spellings;
  /** Only requests of this kind, such as "JobSync", "File" or "validateuser". */
  type?: string;
  /** Only requests in whose rows this text stands. */
  about?: string;
  times?: number;
}

const ways = ['lose', 'cut', 'plain', 'page', 'error', 'status', 'slow', 'down', 'manner'] as const;

/** A login that is refused means a wrong password: it has to be asked for by its name. */
const isMeant = ({ type, error }: Mischief, kinds: string[]): boolean =>
  type ? kinds.includes(type) : !(error && kinds.includes('validateuser'));

/** Reads what a test or a person asked for; without any way to go wrong, the office behaves again. */
export class Mischiefs {
  #open: { mischief: Mischief; left: number }[] = [];
  #slowness = new AbortController();

  plan(mischief: Mischief): void {
    if (ways.some((way) => mischief[way])) this.#open.push({ mischief, left: mischief.times ?? 1 });
    else {
      this.#open = [];
      this.#slowness.abort();
      this.#slowness = new AbortController();
    }
  }

  dawdle = (slow: number): Promise<void> => wait(slow, undefined, this.#slowness).catch(() => {});

  reset = (): void => this.plan({});

  /** What the next request has to expect. */
  present = (): Mischief => this.#open.find(({ left }) => left > 0)?.mischief ?? {};

  /** The mischief due for a request of these kinds with these rows; it counts as done. */
  take(kinds: string[], records: object = {}): Mischief {
    const isAbout = ({ about }: Mischief) => !about || JSON.stringify(records).includes(about);
    const due = this.#open.find(({ mischief, left }) => left > 0 && isMeant(mischief, kinds) && isAbout(mischief));
    if (!due) return {};
    due.left -= 1;
    return due.mischief;
  }
}

export const hotelPage = `<!DOCTYPE html><html><head><title>Hotel Seaview Wi-Fi</title></head>
<body><h1>Welcome to Hotel Seaview</h1><form><input name="room"><button>Connect</button></form></body></html>`;
