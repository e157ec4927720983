import { setTimeout as wait } from 'node:timers/promises';

/** How the office should go wrong: one way each time it is asked, for as many requests as `times` says. */
export interface Fault {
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
  /** Only requests of this kind, such as "JobSync", "File" or "validateuser". */
  type?: string;
  /** Only requests in whose rows this text stands. */
  about?: string;
  times?: number;
}

const ways = ['lose', 'cut', 'plain', 'page', 'error', 'status', 'slow', 'down'] as const;

/** A login that is refused means a wrong password: it has to be asked for by its name. */
const isMeant = ({ type, error }: Fault, kinds: string[]): boolean =>
  type ? kinds.includes(type) : !(error && kinds.includes('validateuser'));

/** Reads what a test or a person asked for; without any way to go wrong, the office behaves again. */
export class FaultInjector {
  #open: { mischief: Fault; left: number }[] = [];
  #slowness = new AbortController();

  inject(mischief: Fault): void {
    if (ways.some((way) => mischief[way])) this.#open.push({ mischief, left: mischief.times ?? 1 });
    else {
      this.#open = [];
      this.#slowness.abort();
      this.#slowness = new AbortController();
    }
  }

  delayReply = (slow: number): Promise<void> => wait(slow, undefined, this.#slowness).catch(() => {});

  reset = (): void => this.inject({});

  /** What the next request has to expect. */
  nextFault = (): Fault => this.#open.find(({ left }) => left > 0)?.mischief ?? {};

  /** The mischief due for a request of these kinds with these rows; it counts as done. */
  consumeFault(kinds: string[], records: object = {}): Fault {
    const isAbout = ({ about }: Fault) => !about || JSON.stringify(records).includes(about);
    const due = this.#open.find(({ mischief, left }) => left > 0 && isMeant(mischief, kinds) && isAbout(mischief));
    if (!due) return {};
    due.left -= 1;
    return due.mischief;
  }
}

export const hotelLoginPage = `<!DOCTYPE html><html><head><title>Hotel Seaview Wi-Fi</title></head>
<body><h1>Welcome to Hotel Seaview</h1><form><input name="room"><button>Connect</button></form></body></html>`;
