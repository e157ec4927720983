/** The two taps of one gloved finger come closer together than this. Nobody reads and decides as fast. */
const TWICE = 300;

let guard: HTMLElement | undefined;

/** Puts the guard over everything else: it lets all taps through until it is told otherwise. */
export function startTapGuard(root: HTMLElement): void {
  guard = document.createElement('div');
  guard.className = 'tapGuard';
  root.append(guard);
}

/** Call it when something new has come under the finger: the second tap of a double tap was not meant for it. */
export function ignoreSecondTap(): void {
  guard?.animate({ pointerEvents: ['auto', 'auto'] }, TWICE);
}
