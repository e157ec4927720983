/** In milliseconds. After this time, the on-screen keyboard has closed, even on a slow phone. */
const KEYBOARD_CLOSING_TIME = 500;

/** Returns the element with all its ancestors, the outermost first. */
const withAncestors = (element?: Element | null): HTMLElement[] =>
  element ? [...withAncestors(element.parentElement), element as HTMLElement] : [];

/**
 * Returns the stepper ("+" and "−") or keypad that was tapped, if any. People tap these several times quickly, so they
 * must not move between two taps.
 */
const stepperOf = (tapped?: EventTarget | null) => (tapped as Element | undefined)?.closest('[data-repeats]');

/**
 * A page or dialog whose layout is kept still, so that nothing moves away from the user's finger, and what has to be
 * undone to release it.
 */
interface FrozenLayout {
  /** The page's frame or the dialog in which the user was typing. */
  frame: Element;
  /** Shows the hidden tabs and titles again, unless a tap has done this before. */
  timer: ReturnType<typeof setTimeout>;
  /** Lets the surroundings of a tapped stepper move again. */
  unfreezeStepper?: () => void;
}

let frozenLayout: FrozenLayout | undefined;

/** While the user types, the style sheet hides tabs and titles to make room for the keyboard. This shows them again. */
const showTabsAndTitles = (frame: Element) => frame.classList.remove('wasTyping');

/** Lets the layout change again. */
function releaseLayout(): void {
  if (!frozenLayout) return;
  const { frame, timer, unfreezeStepper } = frozenLayout;
  frozenLayout = undefined;
  clearTimeout(timer);
  removeEventListener('click', releaseUnlessStepper, true);
  showTabsAndTitles(frame);
  unfreezeStepper?.();
}

/** Handles a tap while the layout is frozen. Further taps on a stepper don't release the layout. */
function releaseUnlessStepper({ target }: Event): void {
  if (!stepperOf(target)) releaseLayout();
}

/**
 * Prevents a dialog from moving while the on-screen keyboard closes: keeps its distance from the edges of the screen
 * and the height of its title. Returns the function that undoes this.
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
 * Keeps a stepper, such as the "+" button beside an item, under the user's finger while the on-screen keyboard closes.
 * Otherwise, a second tap could hit something else. Returns the function that undoes this.
 *
 * The screen has more room without the keyboard. So a dialog would sink to the lower edge of the screen, and the rows
 * of a scrolled list would move down. To prevent this, the dialog only grows at its lower edge, and the list gets
 * padding below its last row that is as high as the new room.
 */
function freezePosition(stepper: Element): () => void {
  const sheet = stepper.closest<HTMLElement>('.sheet');
  const scrolledElements = withAncestors(stepper)
    .filter((element) => element.scrollTop > 0)
    .map((element) => {
      const { scrollTop: top, offsetHeight: height } = element;
      return { element, top, height, padding: Number.parseFloat(getComputedStyle(element).paddingBottom) };
    });
  const unfreezeDialog = sheet && freezeDialog(sheet);
  const oldWidth = innerWidth;
  const adjustToNewHeight = () => {
    const hasDeviceBeenTurned = innerWidth !== oldWidth;
    // The old positions are useless on a turned screen.
    if (hasDeviceBeenTurned) return releaseLayout();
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
 * Freezes the layout of a page or dialog (`frame`) when a text field has lost its focus, usually by a tap on a button.
 * Otherwise, the layout would change as the on-screen keyboard closes, and the tap would hit something else. The layout
 * is released after the tap. If the user has tapped a stepper, it stays in its position until they tap something else.
 */
function freezeLayout(frame: Element, tapped?: Element): void {
  releaseLayout();
  // This class keeps tabs and titles hidden. Set it before measuring, because they would push everything down.
  frame.classList.add('wasTyping');
  const stepper = stepperOf(tapped);
  const unfreezeStepper = stepper ? freezePosition(stepper) : undefined;
  const timer = setTimeout(showTabsAndTitles, KEYBOARD_CLOSING_TIME, frame);
  addEventListener('click', releaseUnlessStepper, true);
  frozenLayout = { frame, timer, unfreezeStepper };
}

/**
 * Makes sure that the first tap after typing hits the button under the finger.
 *
 * Such a tap first takes the focus from the text field, so that the on-screen keyboard begins to close. The click event
 * follows later. If the layout changed in between, because hidden tabs and titles appear again, the button would move
 * away, and the click would hit something else. So this freezes the layout until the click.
 */
export function keepLayoutDuringTap(): void {
  let tapped: Element | undefined;
  let scrollPositions = new Map<Element, number>();
  const onPress = ({ target }: Event) => {
    tapped = target as Element;
    const fieldParents = withAncestors(document.activeElement?.parentElement);
    scrollPositions = new Map(fieldParents.map((element) => [element, element.scrollTop]));
    // If this press takes the focus from the field, this happens before the timer runs. If the field loses the focus
    // later, this press isn't the cause.
    setTimeout(() => {
      tapped = undefined;
      scrollPositions.clear();
    });
  };
  const onFocusOut = ({ target }: FocusEvent) => {
    const field = target as Element;
    const frame = field.matches(':read-write') && field.closest('#shell, .sheet');
    if (!frame) return;
    // If the keyboard was about to correct the last word, the browser has scrolled to this word. Undo this.
    for (const [element, top] of scrollPositions) element.scrollTop = top;
    freezeLayout(frame, tapped);
  };
  addEventListener('mousedown', onPress, true);
  addEventListener('focusout', onFocusOut);
}
