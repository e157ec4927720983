/** The two taps of one gloved finger come closer together than this. Nobody reads and decides as fast. */
const TWICE = 300;

/** What is typed, drawn or counted: there every tap is meant. */
const EACH_COUNTS = 'input:not([type=checkbox], [type=radio]), textarea, select, canvas, [data-repeats]';

let [guard, patch] = [undefined as HTMLElement | undefined, undefined as HTMLElement | undefined];

function addTo(root: HTMLElement, look: string): HTMLElement {
  const cover = Object.assign(document.createElement('div'), { className: look });
  // What has the focus keeps it.
  cover.onmousedown = (event) => event.preventDefault();
  root.append(cover);
  return cover;
}

/** A cover lets all taps through until it is told otherwise. */
const close = (cover?: HTMLElement) => cover?.animate({ pointerEvents: ['auto', 'auto'] }, TWICE);

/** Covers the place of each tap for a moment, whatever has come to stand there: a double tap is one tap. */
function coverTap({ target, detail, clientX, clientY }: MouseEvent): void {
  // The keyboard and the app itself press without a finger.
  if (!detail || !patch || target === patch || target === guard || (target as Element).closest(EACH_COUNTS)) return;
  patch.style.translate = `${clientX}px ${clientY}px`;
  close(patch);
}

/** Puts the guards over everything else. */
export function startTapGuard(root: HTMLElement): void {
  [guard, patch] = [addTo(root, 'tapGuard'), addTo(root, 'tapGuard tapPatch')];
  addEventListener('click', coverTap, true);
}

/** Call it when a whole page or window has come under the finger: the second tap may land beside the first. */
export function ignoreSecondTap(): void {
  close(guard);
}
