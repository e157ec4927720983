/** In milliseconds: by then the on-screen keyboard has gone, also on a slow phone. */
const GONE = 500;

/** The element with all that it stands in, from the outermost. */
const around = (element?: Element | null): HTMLElement[] =>
  element ? [...around(element.parentElement), element as HTMLElement] : [];

/** Where each tap counts, also when it comes twice. */
const counterOf = (tapped?: EventTarget | null) => (tapped as Element | undefined)?.closest('[data-repeats]');

interface HeldLayout {
  frame: Element;
  /** Shows the hidden tabs and titles again if no tap does it before. */
  timer: ReturnType<typeof setTimeout>;
  releaseCounter?: () => void;
}

/** What stays as it was while the user typed, until `letGo`. */
let heldLayout: HeldLayout | undefined;

const showRoomTakers = (frame: Element) => frame.classList.remove('wasTyping');

function letGo(): void {
  if (!heldLayout) return;
  const { frame, timer, releaseCounter } = heldLayout;
  heldLayout = undefined;
  clearTimeout(timer);
  removeEventListener('click', letGoUnlessCounter, true);
  showRoomTakers(frame);
  releaseCounter?.();
}

function letGoUnlessCounter({ target }: Event): void {
  if (!counterOf(target)) letGo();
}

/** Its edges stay as far from those of the screen, and its title as high. Answers how to undo that. */
function holdWindow(sheet: HTMLElement): () => void {
  const title = sheet.querySelector<HTMLElement>('.sheetTitle');
  const { offsetTop: top, offsetHeight: height } = sheet;
  const below = sheet.parentElement!.offsetHeight - top - height;
  Object.assign(sheet.style, { flex: '1', height: 'auto', maxHeight: 'none', marginBlock: `${top}px ${below}px` });
  if (title) {
    const { display, paddingBlock } = getComputedStyle(title);
    Object.assign(title.style, { display, paddingBlock });
  }
  return () => {
    Object.assign(sheet.style, { flex: '', height: '', maxHeight: '', marginBlock: '' });
    Object.assign(title?.style ?? {}, { display: '', paddingBlock: '' });
  };
}

/**
 * As the keyboard goes, a window sinks to the lower edge, and so do the rows of a list that was scrolled up: the next tap
 * would count something else. So the window grows at its lower edge alone, and the list ends with as much room as it gains.
 */
function holdStill(counter: Element): () => void {
  const sheet = counter.closest<HTMLElement>('.sheet');
  const lists = around(counter)
    .filter((part) => part.scrollTop > 0)
    .map((part) => {
      const { scrollTop: top, offsetHeight: height } = part;
      return { part, top, height, padding: Number.parseFloat(getComputedStyle(part).paddingBottom) };
    });
  const release = sheet && holdWindow(sheet);
  const width = innerWidth;
  const follow = () => {
    if (innerWidth !== width) return letGo();
    for (const { part, top, height, padding } of lists) {
      part.style.paddingBottom = `${padding + part.offsetHeight - height}px`;
      part.scrollTop = top;
    }
  };
  const seen = globalThis.visualViewport;
  seen?.addEventListener('resize', follow);
  return () => {
    seen?.removeEventListener('resize', follow);
    release?.();
    for (const { part } of lists) part.style.paddingBottom = '';
  };
}

/** What gave its room to the typing comes back when the tap is through; what was held still moves with the first tap elsewhere. */
function keepRoom(frame: Element, tapped?: Element): void {
  letGo();
  // Before anything is measured: a title that is back would push the rest down.
  frame.classList.add('wasTyping');
  const counter = counterOf(tapped);
  const releaseCounter = counter ? holdStill(counter) : undefined;
  const timer = setTimeout(showRoomTakers, GONE, frame);
  addEventListener('click', letGoUnlessCounter, true);
  heldLayout = { frame, timer, releaseCounter };
}

/** A finger first takes the focus from the field that is typed into, and only then is it a tap: until then nothing moves. */
export function keepLayoutDuringTap(): void {
  let tapped: Element | undefined;
  let places = new Map<Element, number>();
  const press = ({ target }: Event) => {
    tapped = target as Element;
    places = new Map(around(document.activeElement?.parentElement).map((part) => [part, part.scrollTop]));
    setTimeout(() => {
      tapped = undefined;
      places.clear();
    });
  };
  const leave = ({ target }: FocusEvent) => {
    const field = target as Element;
    const frame = field.matches(':read-write') && field.closest('#shell, .sheet');
    if (!frame) return;
    // To end a word that was still underlined, the browser has scrolled back to it.
    for (const [part, top] of places) part.scrollTop = top;
    keepRoom(frame, tapped);
  };
  addEventListener('mousedown', press, true);
  addEventListener('focusout', leave);
}
