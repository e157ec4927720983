/** In pixels: browsers round what is seen of the page. */
const ROUNDING = 2;

/**
 * Keeps the frame and all windows as high as what can be seen: an iPhone lays its keyboard over the page, where others
 * make the page smaller.
 */
export function trackVisibleHeight(): void {
  const seen = globalThis.visualViewport;
  if (!seen) return;
  const follow = () => {
    // Zoomed in by hand, less is seen than there is room for.
    const isCovered = seen.scale < 1.01 && seen.height < innerHeight - ROUNDING;
    const { style } = document.documentElement;
    style.setProperty('--seen-height', isCovered ? `${seen.height}px` : '');
    style.setProperty('--seen-top', isCovered ? `${seen.offsetTop}px` : '');
    const field = document.activeElement;
    if (isCovered && field?.matches('input, textarea')) field.scrollIntoView({ block: 'nearest' });
  };
  for (const event of ['resize', 'scroll']) seen.addEventListener(event, follow);
}
