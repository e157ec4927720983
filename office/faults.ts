import { setTimeout as wait } from 'node:timers/promises';

/** A fault has one of the properties from `lose` to `down`. The others limit the requests that it is for. */
export interface Fault {
  /** The request is carried out, but its reply gets lost. */
  lose?: boolean;
  /** The request is carried out, but only half of the reply arrives. */
  cut?: boolean;
  /** The request is carried out, but the reply is only "TRUE", without the keys of new rows. */
  plain?: boolean;
  /** The request doesn't reach the office. A hotel's Wi-Fi replies with its login page and the HTTP status 200. */
  page?: boolean;
  /** The request is refused with this text, such as "FALSE …", "error …" or "locked". */
  error?: string;
  /** The request is refused with this HTTP status. */
  status?: number;
  /** The request is carried out, but the reply is delayed by this number of milliseconds, or until all faults end. */
  slow?: number;
  /** The office can't be reached: the connection breaks before the request is read. */
  down?: boolean;
  /** Only for requests with this operation or with rows of this table, such as "JobSync", "File" or "validateuser". */
  type?: string;
  /** Only for requests whose rows contain this text. */
  about?: string;
  /** The number of requests that fail. The default is 1. */
  times?: number;
}

const failures = ['lose', 'cut', 'plain', 'page', 'error', 'status', 'slow', 'down'] as const;

/** An `error` without a `type` isn't for a login ("validateuser"). The app would think that the password is wrong. */
const isForKinds = ({ type, error }: Fault, kinds: string[]): boolean =>
  type ? kinds.includes(type) : !(error && kinds.includes('validateuser'));

export class FaultInjector {
  #pendingFaults: { fault: Fault; remainingTimes: number }[] = [];
  #delayController = new AbortController();

  /** A fault without any failure, such as `{}`, ends all faults. */
  inject(fault: Fault): void {
    if (failures.some((failure) => fault[failure])) {
      this.#pendingFaults.push({ fault, remainingTimes: fault.times ?? 1 });
    } else {
      this.#pendingFaults = [];
      this.#delayController.abort();
      this.#delayController = new AbortController();
    }
  }

  delayReply = (milliseconds: number): Promise<void> =>
    wait(milliseconds, undefined, this.#delayController).catch(() => {});

  reset = (): void => this.inject({});

  nextFault = (): Fault => this.#pendingFaults.find(({ remainingTimes }) => remainingTimes > 0)?.fault ?? {};

  /** Returns `{}` if there is no fault for the request. */
  consumeFault(kinds: string[], records: object = {}): Fault {
    const isForRecords = ({ about }: Fault) => !about || JSON.stringify(records).includes(about);
    const pendingFault = this.#pendingFaults.find(
      ({ fault, remainingTimes }) => remainingTimes > 0 && isForKinds(fault, kinds) && isForRecords(fault),
    );
    if (!pendingFault) return {};
    pendingFault.remainingTimes -= 1;
    return pendingFault.fault;
  }
}

export const hotelLoginPage = `<!DOCTYPE html><html><head><title>Hotel Seaview Wi-Fi</title></head>
<body><h1>Welcome to Hotel Seaview</h1><form><input name="room"><button>Connect</button></form></body></html>`;
