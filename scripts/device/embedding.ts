/**
 * Whether a page of somebody else shows the app inside itself. He could lay it unseen over buttons of his own, and have
 * the user tap in it.
 */
export function isEmbedded(): boolean {
  try {
    return window.top?.location.origin !== location.origin;
  } catch {
    return true;
  }
}
