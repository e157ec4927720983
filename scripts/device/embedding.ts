/**
 * Whether another website shows the app in a frame. This would make clickjacking possible: the website could place its
 * own buttons under the invisible app, so that users tap in the app without knowing.
 */
export function isEmbedded(): boolean {
  try {
    return window.top?.location.origin !== location.origin;
  } catch {
    // The browser doesn't let the app read the address of another website.
    return true;
  }
}
