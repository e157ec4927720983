/** In milliseconds: by then the on-screen keyboard has gone, also on a slow phone. */
const GONE = 500;

function placesAround(field: Element | null): Map<Element, number> {
  const places = new Map<Element, number>();
  for (let part = field?.parentElement; part; part = part.parentElement) places.set(part, part.scrollTop);
  return places;
}

/** What gave its room to the typing comes back once the tap is through; where each tap counts, after the next one too. */
function keepRoom(frame: Element): void {
  const end = () => frame.classList.remove('wasTyping');
  frame.classList.add('wasTyping');
  setTimeout(end, GONE);
  const tap = ({ target }: Event) => (target as Element).closest('[data-repeats]') || end();
  addEventListener('click', tap, { capture: true, once: true });
}

/** A finger first takes the focus from the field that is typed into, and only then is it a tap: until then nothing moves. */
export function steadyTaps(): void {
  let places = new Map<Element, number>();
  const press = () => {
    places = placesAround(document.activeElement);
    setTimeout(() => places.clear());
  };
  const leave = ({ target }: FocusEvent) => {
    const field = target as Element;
    const frame = field.matches('input, textarea') && field.closest('#shell, .sheet');
    if (!frame) return;
    keepRoom(frame);
    // To end a word that was still underlined, the browser has scrolled back to it.
    for (const [part, top] of places) part.scrollTop = top;
  };
  addEventListener('mousedown', press, true);
  addEventListener('focusout', leave);
}
