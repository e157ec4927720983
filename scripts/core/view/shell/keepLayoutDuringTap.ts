/*
 * The first tap after typing has to hit the button under the finger. But the tap first takes the focus from the text
 * field, and the click event follows later. In between, the on-screen keyboard begins to close, and hidden tabs and
 * titles appear again. This would move the button away, so the layout is frozen until the click.
 *
 * People tap "+" and "−" several times quickly. Such a stepper stays in its position until they tap something else.
 */

/** In milliseconds. After this time, the on-screen keyboard has closed, even on a slow phone. */
const KEYBOARD_CLOSING_TIME = 500;

const withAncestors = (element?: Element | null): HTMLElement[] =>
  element ? [...withAncestors(element.parentElement), element as HTMLElement] : [];

/** Everything that people tap quickly (`data-repeats`) counts as a stepper, also a keypad. */
const stepperOf = (tapped?: EventTarget | null) => (tapped as Element | undefined)?.closest('[data-repeats]');

interface FrozenLayout {
  /** The page's frame or the dialog in which the user was typing. */
  frame: Element;
  /** Shows the hidden tabs and titles again, unless a tap has done this before. */
  timer: ReturnType<typeof setTimeout>;
  unfreezeStepper?: () => void;
}

let frozenLayout: FrozenLayout | undefined;

/** While the user types, the style sheet hides tabs and titles to make room for the keyboard. */
const showTabsAndTitles = (frame: Element) => frame.classList.remove('wasTyping');

function releaseLayout(): void {
  if (!frozenLayout) return;
  const { frame, timer, unfreezeStepper } = frozenLayout;
  frozenLayout = undefined;
  clearTimeout(timer);
  removeEventListener('click', releaseUnlessStepper, true);
  showTabsAndTitles(frame);
  unfreezeStepper?.();
}

function releaseUnlessStepper({ target }: Event): void {
  if (!stepperOf(target)) releaseLayout();
}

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
 * Without the keyboard, the screen has more room. So a dialog would sink to the lower edge of the screen, and the rows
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
