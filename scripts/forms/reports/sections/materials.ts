import { comparatorFor } from '#core/view/lists/sorting';
import type { Remcost } from '#database/rows';
import { readAppointmentsOfLines } from '#records/items/crewLines';
import { isMaterialNeeded } from '#records/items/materials/materialLines';
import { getRecalculationMode } from '#records/items/materials/materials';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { reportMaterialsTemplate } from '#templates/reports/sections/reportMaterialsTemplate';
import type { ReportSection } from '../build/section';

/** The types of packing material, in the order in which a report lists them. */
const materialTypes = ['Packing', 'Office', 'Crate', 'Container'];

/** The columns that the office can name in the parameter "materialsorderbyfields". */
const sortColumns = new Map<string, keyof Remcost>([
  ['Date', 'rcdateiso'],
  ['DiaryAction', 'rcdiary'],
  ['Description', 'rcdesc'],
]);

/** Sorts materials by their type, and then by the columns that the office has set, for example "Date,Description". */
function sortMaterials(lines: readonly Remcost[], columnNames = ''): Remcost[] {
  const columns = columnNames.split(',').flatMap((name) => sortColumns.get(name) ?? []);
  return lines.toSorted(
    comparatorFor<Remcost>([
      { by: ({ rctype }) => materialTypes.indexOf(rctype), as: 'number' },
      ...columns.map((by) => ({ by })),
    ]),
  );
}

/** Returns the lines with the description of their diary entry in `rcdiary`, because the report prints that column. */
async function addEntryDescriptions(lines: readonly Remcost[]): Promise<Remcost[]> {
  const entries = await readAppointmentsOfLines(lines);
  return lines.map((line) => ({ ...line, rcdiary: entries.get(line.ddid)?.dddesc ?? line.rcdiary }));
}

/**
 * The section "Materials": the packing materials of the job. If it is the current job, they are calculated from the
 * inventory first, as on the page "Materials".
 */
export const materials: ReportSection<Remcost[]> = {
  async load({ rp, settings }) {
    if (!rp || settings.materials === 'No') return undefined;
    // `checkRecalc` always calculates the materials of the current job.
    if (rp === current.removal.rnumber) await remcost.checkRecalc('show', getRecalculationMode(), 'true');
    const lines = (await remcost.get({ rp, type: materialTypes.join(), reminvent: 'N' })).filter(isMaterialNeeded);
    return lines.length ? sortMaterials(await addEntryDescriptions(lines), settings.materialsorderbyfields) : undefined;
  },
  draw: (lines, { settings }) => ({ reportMaterialsDiv: reportMaterialsTemplate(lines, settings) }),
};
