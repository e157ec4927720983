import { print } from '#core/media/print';
import { attempt } from '#core/view/dialogs/attempt';
import { DataSource } from '#core/view/lists/dataSource';
import type { Custcon, Custinvd, Diary, Remcost } from '#database/rows';
import { bb } from '#session/bb';
import { createState } from '#session/current';
import { trackLatest } from '#values/trackLatest';
import * as read from './sections';
import { isHiddenInSummary } from './summarySettings';

const together = { by: () => '1' };

/** What the office calls each section in its hide list. */
const hideKeys = {
  address: 'Address',
  diary: 'Diary',
  vehicle: 'Vehicle',
  labour: 'Labour',
  materials: 'Materials',
  charge: 'Charge',
  inventoryEst: 'Estimated Inventory',
  inventoryAct: 'Actual Inventory',
};

export type SectionName = keyof typeof hideKeys;

/** The lists of a summary, of a job or of one visit. A section without rows is not drawn. */
export class JobSummary {
  readonly sections = {
    address: new DataSource<Custcon>({
      group: together,
      sort: [{ by: 'cctype', descending: true }],
    }),
    diary: new DataSource<Diary>({ group: together, sort: [{ by: 'dddateiso' }, { by: 'ddtime' }] }),
    vehicle: new DataSource<read.ResourceLine>({ group: { by: 'rctype' }, sort: [{ by: 'rcno' }] }),
    labour: new DataSource<read.ResourceLine>({ group: { by: 'rctype' }, sort: [{ by: 'rcno' }] }),
    materials: new DataSource<read.ResourceLine>({ group: together, sort: [{ by: 'rcdesc' }] }),
    charge: new DataSource<Custinvd>({ group: together }),
    inventoryEst: new DataSource<read.EstimatedLine>({ group: { by: 'rcroom' }, sort: [{ by: 'rcdesc' }] }),
    inventoryAct: new DataSource<read.ActualLine>({ group: { by: 'rcto' } }),
  };
  readonly state = createState({ isFineArt: false, isForPrint: false });
  readonly #start = trackLatest();

  /** In place of `print.setPrint`: paper needs every row, where the screen draws only those in sight. */
  setPrint(id: string): void {
    this.state.isForPrint = !!bb.get('popupCircle');
    print.setPrint(id);
  }

  /**
   * Fills the wanted sections that the office doesn't hide; one that fails leaves the others standing. On screen the
   * inventory, far down and of any length, is not waited for.
   */
  async load(scope: read.SummaryScope, wanted = Object.keys(hideKeys) as SectionName[]): Promise<void> {
    const isNewest = this.#start();
    const { address, diary, vehicle, labour, materials, charge, inventoryEst, inventoryAct } = this.sections;
    const isWanted = (name: SectionName) => !!scope.rp && wanted.includes(name) && !isHiddenInSummary(hideKeys[name]);
    const fill = <T extends object>(name: SectionName, source: DataSource<T>, rows: () => Promise<T[]>) =>
      attempt(hideKeys[name], () => (isWanted(name) ? source.load(rows()) : source.clear()));

    this.state.isFineArt = scope.isFineArt;
    const hasTasks = isWanted('diary') && !(scope.entry && isHiddenInSummary('Task'));
    const tasks = hasTasks ? read.readJobDiary(scope) : Promise.resolve([]);
    const dated = async (rows: Promise<Remcost[]>) =>
      scope.entry ? rows : read.fillInDates(await rows, await tasks.catch(() => []));
    await Promise.all([
      fill('address', address, () => read.readAddresses(scope)),
      fill('diary', diary, async () => (await tasks).filter(({ dddateiso }) => dddateiso)),
      fill('vehicle', vehicle, () => dated(read.readVehicles(scope))),
      fill('labour', labour, () => dated(read.readLabour(scope))),
      fill('materials', materials, async () =>
        read.mergeMaterials(await dated(read.readMaterials(scope)), !scope.entry),
      ),
      fill('charge', charge, () => read.readCharges(scope)),
    ]);
    if (!isNewest()) return;
    const inventory = Promise.all([
      fill('inventoryEst', inventoryEst, () => read.readEstimated(scope)),
      fill('inventoryAct', inventoryAct, () => read.readActual(scope)),
    ]);
    if (this.state.isForPrint) await inventory;
  }

  clear(): void {
    this.#start();
    for (const source of Object.values(this.sections)) source.clear();
  }
}
