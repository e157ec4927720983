/** In pixels. Browsers round the visible height, so a smaller difference doesn't mean that a keyboard is open. */
const ROUNDING_TOLERANCE = 2;

/**
 * This is needed on an iPhone, where the on-screen keyboard covers the lower part of the page. Other phones make the
 * page itself smaller.
 */
export function trackVisibleHeight(): void {
  const viewport = globalThis.visualViewport;
  if (!viewport) return;
  const updateHeight = () => {
    // If the user has zoomed in, a smaller part of the page is visible, although no keyboard covers it.
    const isZoomed = viewport.scale >= 1.01;
    const isCovered = !isZoomed && viewport.height < innerHeight - ROUNDING_TOLERANCE;
    const { style } = document.documentElement;
    style.setProperty('--seen-height', isCovered ? `${viewport.height}px` : '');
    style.setProperty('--seen-top', isCovered ? `${viewport.offsetTop}px` : '');
    const field = document.activeElement;
    if (isCovered && field?.matches('input, textarea')) field.scrollIntoView({ block: 'nearest' });
  };
  for (const event of ['resize', 'scroll']) viewport.addEventListener(event, updateHeight);
}
