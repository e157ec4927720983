/** The two taps of one gloved finger come closer together than this. Nobody reads and decides as fast. */
const TWICE = 300;

let guard: HTMLElement | undefined;
/** When the finger tapped: a busy phone comes to it later. */
let tappedAt = 0;
let last = { on: undefined as unknown, at: 0 };

/** Puts the guard over everything else: it lets all taps through until it is told otherwise. */
export function startTapGuard(root: HTMLElement): void {
  guard = document.createElement('div');
  guard.className = 'tapGuard';
  root.append(guard);
  addEventListener(
    'click',
    ({ timeStamp }) => {
      tappedAt = timeStamp;
    },
    true,
  );
}

/** Call it when something new has come under the finger: the second tap of a double tap was not meant for it. */
export function ignoreSecondTap(): void {
  guard?.animate({ pointerEvents: ['auto', 'auto'] }, TWICE);
}

/** For a tap that the next one takes back: whether this one is the second of a double tap on the same thing. */
export function isSecondTap(on: unknown): boolean {
  const isSecond = last.on === on && tappedAt - last.at < TWICE;
  last = { on, at: tappedAt };
  return isSecond;
}
