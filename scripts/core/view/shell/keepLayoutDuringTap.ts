/** In milliseconds. After this time, the on-screen keyboard has closed, even on a slow phone. */
const KEYBOARD_CLOSING_TIME = 500;

/** Returns the element with all its ancestors, the outermost first. */
const withAncestors = (element?: Element | null): HTMLElement[] =>
  element ? [...withAncestors(element.parentElement), element as HTMLElement] : [];

/**
 * Returns the counter that was tapped, if any. On a counter, every tap counts, so people tap it several times quickly.
 */
const counterOf = (tapped?: EventTarget | null) => (tapped as Element | undefined)?.closest('[data-repeats]');

/** What has to be undone when the layout may change again. */
interface KeptLayout {
  /** The page's frame or the dialog in which the user was typing. */
  frame: Element;
  /** Shows the hidden tabs and titles again if no tap does it before. */
  timer: ReturnType<typeof setTimeout>;
  /** Lets the surroundings of a tapped counter move again. */
  unfreezeCounter?: () => void;
}

/** What is still kept as it was while the user was typing. */
let keptLayout: KeptLayout | undefined;

/** While the user types, the style sheet hides tabs and titles to make room for the keyboard. This shows them again. */
const showHiddenParts = (frame: Element) => frame.classList.remove('wasTyping');

function releaseLayout(): void {
  if (!keptLayout) return;
  const { frame, timer, unfreezeCounter } = keptLayout;
  keptLayout = undefined;
  clearTimeout(timer);
  removeEventListener('click', releaseUnlessCounter, true);
  showHiddenParts(frame);
  unfreezeCounter?.();
}

function releaseUnlessCounter({ target }: Event): void {
  if (!counterOf(target)) releaseLayout();
}

/**
 * Keeps a dialog at the same distance from the edges of the screen while the keyboard closes, and its title at the same
 * height. Returns the function that undoes this.
 */
function freezeDialog(sheet: HTMLElement): () => void {
  const title = sheet.querySelector<HTMLElement>('.sheetTitle');
  const { offsetTop: top, offsetHeight: height } = sheet;
  const spaceBelow = sheet.parentElement!.offsetHeight - top - height;
  Object.assign(sheet.style, { flex: '1', height: 'auto', maxHeight: 'none', marginBlock: `${top}px ${spaceBelow}px` });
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
 * Keeps a counter under the user's finger while the keyboard closes. Returns the function that undoes this.
 *
 * Without the keyboard there is more room: a dialog would sink to the lower edge of the screen, and the rows of a
 * scrolled list would move down. The second tap would then count something else. So the dialog only grows at its lower
 * edge, and the list gets an empty space at its end that is as high as the new room.
 */
function freezeAround(counter: Element): () => void {
  const sheet = counter.closest<HTMLElement>('.sheet');
  const scrolledElements = withAncestors(counter)
    .filter((element) => element.scrollTop > 0)
    .map((element) => {
      const { scrollTop: top, offsetHeight: height } = element;
      return { element, top, height, padding: Number.parseFloat(getComputedStyle(element).paddingBottom) };
    });
  const unfreezeDialog = sheet && freezeDialog(sheet);
  const oldWidth = innerWidth;
  const adjustToNewHeight = () => {
    const isTurned = innerWidth !== oldWidth;
    if (isTurned) return releaseLayout();
    for (const { element, top, height, padding } of scrolledElements) {
      element.style.paddingBottom = `${padding + element.offsetHeight - height}px`;
      element.scrollTop = top;
    }
  };
  const viewport = globalThis.visualViewport;
  viewport?.addEventListener('resize', adjustToNewHeight);
  return () => {
    viewport?.removeEventListener('resize', adjustToNewHeight);
    unfreezeDialog?.();
    for (const { element } of scrolledElements) element.style.paddingBottom = '';
  };
}

/**
 * Keeps the layout until the tap that has ended the typing is complete. If that tap was on a counter, the counter stays
 * in its position until the user taps something else.
 */
function keepLayout(frame: Element, tapped?: Element): void {
  releaseLayout();
  // This has to come before the measuring, because a title that appears again would push everything down.
  frame.classList.add('wasTyping');
  const counter = counterOf(tapped);
  const unfreezeCounter = counter ? freezeAround(counter) : undefined;
  const timer = setTimeout(showHiddenParts, KEYBOARD_CLOSING_TIME, frame);
  addEventListener('click', releaseUnlessCounter, true);
  keptLayout = { frame, timer, unfreezeCounter };
}

/**
 * Makes sure that the first tap after typing reaches the button under the finger.
 *
 * A tap first takes the focus from the text field, and the keyboard begins to close. Only then comes the click. If tabs
 * and titles came back in between, the button would move away, and the click would hit something else.
 */
export function keepLayoutDuringTap(): void {
  let tapped: Element | undefined;
  let scrollPositions = new Map<Element, number>();
  const onPress = ({ target }: Event) => {
    tapped = target as Element;
    const fieldParents = withAncestors(document.activeElement?.parentElement);
    scrollPositions = new Map(fieldParents.map((element) => [element, element.scrollTop]));
    // The field loses its focus before this timer runs. If it loses the focus later, the press isn't the reason.
    setTimeout(() => {
      tapped = undefined;
      scrollPositions.clear();
    });
  };
  const onFocusOut = ({ target }: FocusEvent) => {
    const field = target as Element;
    const frame = field.matches(':read-write') && field.closest('#shell, .sheet');
    if (!frame) return;
    // If the keyboard still offered to correct the last word, the browser has scrolled back to that word.
    for (const [element, top] of scrollPositions) element.scrollTop = top;
    keepLayout(frame, tapped);
  };
  addEventListener('mousedown', onPress, true);
  addEventListener('focusout', onFocusOut);
}
