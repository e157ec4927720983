/** In milliseconds: by then the on-screen keyboard has gone, also on a slow phone, and who counts by taps has tapped again. */
const QUIET = 1000;

/** The element with all that it stands in, from the outermost. */
const around = (element?: Element | null): HTMLElement[] =>
  element ? [...around(element.parentElement), element as HTMLElement] : [];

/**
 * As the keyboard goes, a window sinks to the lower edge, and so do the rows of a list that was scrolled up. What becomes free
 * stays free at their end, and the next tap finds the same under the finger.
 */
function holdStill(tapped?: Element): () => void {
  const parts = around(tapped)
    .filter((part) => part.scrollTop > 0 || part.matches('.layer'))
    .map((part) => {
      const { scrollTop: top, offsetHeight: height } = part;
      return { part, top, height, padding: Number.parseFloat(getComputedStyle(part).paddingBottom) };
    });
  const hold = () => {
    for (const { part, top, height, padding } of parts) {
      part.style.paddingBottom = `${padding + part.offsetHeight - height}px`;
      part.scrollTop = top;
    }
  };
  const seen = globalThis.visualViewport;
  seen?.addEventListener('resize', hold);
  return () => {
    seen?.removeEventListener('resize', hold);
    for (const { part } of parts) part.style.paddingBottom = '';
  };
}

let end = () => {};

/** What gave its room to the typing comes back once the tap is through; where each tap counts, after the last one. */
function keepRoom(frame: Element, tapped?: Element): void {
  end();
  const release = holdStill(tapped);
  let timer = setTimeout(() => end(), QUIET);
  const tap = ({ target }: Event) => {
    if (!(target as Element).closest('[data-repeats]')) return end();
    clearTimeout(timer);
    timer = setTimeout(() => end(), QUIET);
  };
  frame.classList.add('wasTyping');
  addEventListener('click', tap, true);
  end = () => {
    end = () => {};
    clearTimeout(timer);
    removeEventListener('click', tap, true);
    frame.classList.remove('wasTyping');
    release();
  };
}

/** A finger first takes the focus from the field that is typed into, and only then is it a tap: until then nothing moves. */
export function steadyTaps(): void {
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
    const frame = field.matches('input, textarea') && field.closest('#shell, .sheet');
    if (!frame) return;
    keepRoom(frame, tapped);
    // To end a word that was still underlined, the browser has scrolled back to it.
    for (const [part, top] of places) part.scrollTop = top;
  };
  addEventListener('mousedown', press, true);
  addEventListener('focusout', leave);
}
