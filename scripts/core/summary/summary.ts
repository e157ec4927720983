/*
 * Holds the lists of a job's summary page and fills them for a whole job or for one diary entry.
 * `load` clears the sections that are not shown, reads the others side by side, and starts the two
 * inventory lists only after those have finished. A newer `load`, or `clear`, makes a running load
 * outdated, so that it stops before the inventory. For a complete printout, call `setPrint` before
 * `load`.
 */
import { print } from '#core/media/print';
import { attempt } from '#core/view/dialogs/attempt';
import { DataSource } from '#core/view/lists/dataSource';
import type { Charge, Contact, DiaryEntry, JobLine } from '#database/rows';
import { bb } from '#session/bb';
import { createState } from '#session/current';
import { trackLatestCall } from '#values/trackLatest';
import * as read from './sections';
import { isHiddenInSummary } from './summarySettings';

/** All rows are in one group, so that the list has a single header. */
const singleGroup = { by: () => '1' };

/**
 * The values must match the entries of the office's hide list to the letter: "Estimated Inventory"
 * there hides `inventoryEst`. They also name the section to `attempt`.
 */
const sectionNamesInSetting = {
  address: 'Address',
  diary: 'Diary',
  vehicle: 'Vehicle',
  labour: 'Labour',
  materials: 'Materials',
  charge: 'Charge',
  inventoryEst: 'Estimated Inventory',
  inventoryAct: 'Actual Inventory',
};

export type SectionName = keyof typeof sectionNamesInSetting;

export class JobSummary {
  readonly sections = {
    address: new DataSource<Contact>({
      group: singleGroup,
      sort: [{ by: 'cctype', descending: true }],
    }),
    diary: new DataSource<DiaryEntry>({ group: singleGroup, sort: [{ by: 'dddateiso' }, { by: 'ddtime' }] }),
    vehicle: new DataSource<read.ResourceLine>({ group: { by: 'rctype' }, sort: [{ by: 'rcno' }] }),
    labour: new DataSource<read.ResourceLine>({ group: { by: 'rctype' }, sort: [{ by: 'rcno' }] }),
    materials: new DataSource<read.ResourceLine>({ group: singleGroup, sort: [{ by: 'rcdesc' }] }),
    charge: new DataSource<Charge>({ group: singleGroup }),
    inventoryEst: new DataSource<read.EstimatedLine>({ group: { by: 'rcroom' }, sort: [{ by: 'rcdesc' }] }),
    inventoryAct: new DataSource<read.ActualLine>({ group: { by: 'rcto' } }),
  };
  readonly state = createState({ isFineArt: false, isForPrint: false });
  readonly #startLoad = trackLatestCall();

  /**
   * `popupCircle` is the function with which the user can print the page. If there is one, all rows are drawn, and not
   * only those on the screen. Read it before `print.setPrint`, which deletes it.
   */
  setPrint(id: string): void {
    this.state.isForPrint = !!bb.get('popupCircle');
    print.setPrint(id);
  }

  /**
   * If a section fails, the others are still shown. Only waits for the items when printing, because there may be many,
   * and they are at the end of the page.
   */
  async load(
    scope: read.SummaryScope,
    sectionNames = Object.keys(sectionNamesInSetting) as SectionName[],
  ): Promise<void> {
    const isNewest = this.#startLoad();
    const { address, diary, vehicle, labour, materials, charge, inventoryEst, inventoryAct } = this.sections;
    // Without a job number no section is shown, so loading such a scope empties them all.
    const isShown = (name: SectionName) =>
      !!scope.rp && sectionNames.includes(name) && !isHiddenInSummary(sectionNamesInSetting[name]);
    // `readRows` is a function, so that a hidden section reads nothing. It is cleared instead, or
    // it would keep the rows of the previous job.
    const loadSection = <T extends object>(name: SectionName, source: DataSource<T>, readRows: () => Promise<T[]>) =>
      attempt(sectionNamesInSetting[name], () => (isShown(name) ? source.load(readRows()) : source.clear()));

    this.state.isFineArt = scope.isFineArt;
    // "Task" in the hide list empties the diary only in the summary of a single entry.
    const hasDiary = isShown('diary') && !(scope.entry && isHiddenInSummary('Task'));
    // Read once and shared: the diary section lists these entries, and `withDates` takes missing
    // dates from them. If the diary is hidden, undated lines stay undated.
    const diaryEntries = hasDiary ? read.readJobDiary(scope) : Promise.resolve([]);
    // A failed diary only costs the other sections their dates. Materials need the dates before
    // they are merged, because the date is part of the key by which equal ones are found.
    const withDates = async (lines: Promise<JobLine[]>) =>
      scope.entry ? lines : read.fillInDates(await lines, await diaryEntries.catch(() => []));
    await Promise.all([
      loadSection('address', address, () => read.readAddresses(scope)),
      loadSection('diary', diary, async () => (await diaryEntries).filter(({ dddateiso }) => dddateiso)),
      loadSection('vehicle', vehicle, () => withDates(read.readVehicles(scope))),
      loadSection('labour', labour, () => withDates(read.readLabour(scope))),
      loadSection('materials', materials, async () =>
        read.mergeMaterials(await withDates(read.readMaterials(scope)), !scope.entry),
      ),
      loadSection('charge', charge, () => read.readCharges(scope)),
    ]);
    // Without this check, an outdated load would go on to fill the inventory with the items of its
    // own job.
    if (!isNewest()) return;
    const itemsLoaded = Promise.all([
      loadSection('inventoryEst', inventoryEst, () => read.readEstimatedItems(scope)),
      loadSection('inventoryAct', inventoryAct, () => read.readActualItems(scope)),
    ]);
    // On screen, the promise resolves while the items may still be loading.
    if (this.state.isForPrint) await itemsLoaded;
  }

  clear(): void {
    // Counts as a newer load, so one that is still running does not go on to the inventory.
    this.#startLoad();
    for (const source of Object.values(this.sections)) source.clear();
  }
}
