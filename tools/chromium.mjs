import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** Path of the machine's Chromium, or undefined: then the test tool's own download is used. */
function findChromium() {
  const folders = (process.env.PATH ?? '').split(delimiter);
  return folders.flatMap((folder) => NAMES.map((name) => join(folder, name))).find((path) => existsSync(path));
}

/*
 * Each new window of a whole Chromium draws the suggestions of its address bar as pages of their own, which nobody sees:
 * more work than the start of the app. The switch replaces the test tool's own, so that what that turns off stands here too.
 */
const UNWANTED = [
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxFullPopup',
  'AimEnabled',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsFirstBalancedModeAutoEnable',
  'HttpsUpgrades',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PaintHolding',
  'PreconnectToSearch',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
];

/** How the tests start their browsers. */
export const browserOptions = (...more) => ({
  executablePath: findChromium(),
  args: [`--disable-features=${UNWANTED.join()}`, ...more],
});

/** Gets a Chromium where none is found: the system's package where that works, else the test tool's download. */
export function ensureChromium() {
  if (findChromium()) return;
  try {
    execFileSync('apt-get', ['update'], { stdio: 'ignore' });
    // Another run may be installing it.
    execFileSync('apt-get', ['install', '-y', '-o', 'DPkg::Lock::Timeout=600', 'chromium'], { stdio: 'inherit' });
  } catch {
    execFileSync('npx', ['playwright', 'install', 'chromium'], {
      stdio: 'inherit',
      shell: process.platform === 'win32',
    });
  }
}
