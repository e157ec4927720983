import { media } from '#core/media/media';
import { navigate } from '#core/navigation/navigate';
import { sync } from '#core/sync/sync';
import { barcode } from '#core/toolkit/barcode/barcode';
import { tellBusy } from '#core/toolkit/barcode/receivers';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/layers/message';
import type { PageEvent } from '#core/view/pages/page';
import type { Code } from '#database/rows';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { current } from '#session/current';
import { openObject, packCommands, tickedCommands } from '../editing/packCommands';
import { tellFailure } from '../records/objectRequests';
import { contents, forget, objects, query, reread, search, ticks } from './found';
import * as changes from './objectChanges';
import { imageCount, label, reports, showImages } from './objectFiles';

function rowCommands({ tableID: id, cnumber, cpackapply }: Code): Command[] {
  const locate = () =>
    ticks.size ? message.alert('Unselect All Items Before Locating Single Item') : changes.locate([id]);
  return [
    { text: 'Search', icon: 'search', run: () => search(cnumber) },
    { text: 'Details', icon: 'info', run: () => openObject(id, 'Code') },
    { text: 'Condition', icon: 'condition', run: () => changes.editCondition(id) },
    { text: 'Edit', icon: 'edit', run: () => changes.edit(id) },
    { text: 'Locate', icon: 'extraLocation', run: locate },
    { text: 'Label', icon: 'barcode', run: () => label(id) },
    { text: 'Reports', icon: 'reports', run: () => reports(id) },
    { text: 'Photo', icon: 'camera', run: () => media.addPhoto(id, 'Code') },
    { text: 'Images', icon: 'imageView', badge: () => imageCount(id), run: () => showImages(id) },
    ...packCommands(() => (ticks.size ? ticks.all : [id]), !!cpackapply, changes),
  ];
}

/** Opens the job on which an object was last used. */
async function lastRef(job: string): Promise<void> {
  if (job !== current.removal.rnumber) {
    const reply = await sync.ask({ rpidnumber: job }, 'alone');
    if (reply.outcome !== 'done') return tellFailure(reply, 'Sync Error', '');
  }
  if (await setCurrentRemoval(job)) await navigate.toPage('menu.html?menu=Jobs');
}

export const searchObjectForm = {
  query,
  objects,
  contents,
  ticks,
  search,
  rowCommands,
  lastRef,
  tickedCommands: tickedCommands(() => ticks.all, changes),
  tap: (row: Code): void => contents.toggle(row),

  async show({ visit }: PageEvent): Promise<void> {
    barcode.enable(visit, { scan: (code) => (query.isSearching ? tellBusy() : void search(code)) });
    // The lists outlive a visit, and another screen may have moved what they show.
    await reread();
  },
  reset: forget,
};
