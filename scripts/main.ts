import { watchErrors } from '#core/app/scriptErrors';
import { startup } from '#core/app/startup';
import { startMaps } from '#core/maps/mapsApi';
import { startAppShell } from '#core/navigation/frame';
import { startMenus } from '#core/navigation/menus/contextMenu';
import { navigate } from '#core/navigation/navigate';
import { workflow } from '#core/navigation/workflow/workflow';
import { startKeyReader } from '#core/toolkit/barcode/keyReader';
import { user } from '#core/user/user';
import { warmUpDialogs } from '#core/view/dialogs/dialogs';
import { screenResized } from '#core/view/shell/resize';
import { database } from '#database/database';
import { isEmbedded } from '#device/embedding';
import { network } from '#device/network';
import { offline } from '#device/offline';
import { screen } from '#device/screen';
import { sql } from '#device/sql/sql';
import { storage } from '#device/storage';
import { menuOperations } from '#forms/menu/menuForm';
import { config } from '#session/config';
import { trackEvent } from '#session/telemetry';
import * as home from '../views/home';
import { registerListeners, showLoadingText } from './listeners';

/** Runs when the user taps the button for barcodes. The code for scanning is only loaded then. */
const toggleBarcode = async () => (await import('#core/toolkit/barcode/barcode')).barcode.setStatus();

/**
 * The pages of the app. The home page is loaded with the app, because most users begin there. The others are loaded
 * when they are opened for the first time.
 */
const views = { ...import.meta.glob(['../views/*.ts', '!../views/home.ts']), '../views/home.ts': async () => home };

/** Gives the lower layers what they can't import themselves: the pages, the functions of menus, and event listeners. */
function connectLayers(): void {
  startAppShell(views, {
    previous: workflow.getPrevious,
    next: workflow.getNext,
    toggleBarcode,
  });
  startMenus(menuOperations);
  registerListeners();
}

/** Logs an error of a part that isn't essential, so that the app starts without it. */
const logErrorOf = (label: string, work: Promise<void>): Promise<void> => work.catch(database.err(label));

async function loadInstallationSettings(): Promise<void> {
  await Promise.all([config.load(), logErrorOf('Network', network.watch())]);
  startMaps();
  trackEvent({ event: 'deviceready' });
}

/** Returns the page that a developer wants to open first. It is in the address behind the "#", as in "/#test.html". */
const getRequestedPage = (): string => (import.meta.env.DEV ? decodeURI(location.hash.slice(1)) : '');

/**
 * Starts the app and opens the first page. If the user has to sign in, shows the login page at once, while the
 * databases are still being opened. If there is a new version of the app, the browser reloads the page and starts
 * again.
 */
async function start(): Promise<void> {
  sql.startWorker();
  const switchingToNewVersion = offline.switchToNewVersion().catch(() => false);
  await logErrorOf('Storage', storage.open());
  if (await switchingToNewVersion) return;
  const showsLoginEarly = user.needsSignIn() && !getRequestedPage();
  const [firstPage] = await Promise.all([
    startup.init(loadInstallationSettings()),
    showsLoginEarly && navigate.toPage('login'),
  ]);
  if (!showsLoginEarly) await navigate.toPage(getRequestedPage() || firstPage);
  screenResized(); // updates the stored size of the window
}

/** Starts the app. As soon as the first page is shown, does the less urgent work, such as storing an offline copy. */
function run(): void {
  watchErrors();
  connectLayers(); // gives the lower layers of the code the pages, the menus and the event listeners
  startKeyReader();
  start()
    .catch(startup.error)
    .finally(() => {
      void logErrorOf('Splash', screen.hideSplash());
      setTimeout(warmUpDialogs);
      // Store the offline copy first, because it is more important than reserved space if the device is nearly full.
      void logErrorOf('Offline', offline.storeAppCopy().then(sql.reserveSpace));
    });
}

if (isEmbedded()) showLoadingText('Tavu does not open inside another page. Please open it at its own address.');
else run();
