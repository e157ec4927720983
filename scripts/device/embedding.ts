/**
 * Whether the app is shown inside a page of another website. That page could place its own buttons under the invisible
 * app, and so make users tap in the app without knowing.
 */
export function isEmbedded(): boolean {
  try {
    return window.top?.location.origin !== location.origin;
  } catch {
    // The browser doesn't let the app read the address of another website.
    return true;
  }
}
