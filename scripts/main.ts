import { watchErrors } from '#core/app/scriptErrors';
import { startup } from '#core/app/startup';
import { startMaps } from '#core/maps/mapsApi';
import { startFrame } from '#core/navigation/frame';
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

/** The button shows only after a page has fetched the scanner. */
const toggleBarcode = async () => (await import('#core/toolkit/barcode/barcode')).barcode.setStatus();

/** Most days begin on the home page: it comes with the app, the others when they are first opened. */
const views = { ...import.meta.glob(['../views/*.ts', '!../views/home.ts']), '../views/home.ts': async () => home };

/** Gives the floors what they can't reach for themselves: pages, operations, and each other's events. */
function connectFloors(): void {
  startFrame(views, {
    previous: workflow.getPrevious,
    next: workflow.getNext,
    toggleBarcode,
  });
  startMenus(menuOperations);
  registerListeners();
}

/** The app can do without these, so none of them may keep the crew from working. */
const optional = (label: string, work: Promise<void>): Promise<void> => work.catch(database.err(label));

async function readSettings(): Promise<void> {
  await Promise.all([config.load(), optional('Network', network.watch())]);
  startMaps();
  trackEvent({ event: 'deviceready' });
}

/** For developers: the address of a page, behind the "#" of the app's own, opens that page first. */
const wantedPage = (): string => (import.meta.env.DEV ? decodeURI(location.hash.slice(1)) : '');

async function start(): Promise<void> {
  sql.prepare();
  const renewal = offline.switchToNewVersion().catch(() => false);
  await optional('Storage', storage.open());
  if (await renewal) return;
  // On a slow network the databases take their time: who has to sign in types meanwhile.
  const isEarly = user.needsSignIn() && !wantedPage();
  const [usual] = await Promise.all([startup.init(readSettings()), isEarly && navigate.toPage('login')]);
  if (!isEarly) await navigate.toPage(wantedPage() || usual);
  screenResized();
}

function run(): void {
  watchErrors();
  connectFloors();
  startKeyReader();
  start()
    .catch(startup.error)
    .finally(() => {
      void optional('Splash', screen.hideSplash());
      setTimeout(warmUpDialogs);
      // The app's own copy comes first: it is what a phone can't do without.
      void optional('Offline', offline.keep().then(sql.reserveSpace));
    });
}

if (isEmbedded()) showLoadingText('Tavu does not open inside another page. Please open it at its own address.');
else run();
