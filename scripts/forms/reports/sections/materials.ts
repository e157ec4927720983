import { comparatorFor } from '#core/view/lists/sorting';
import type { JobLine } from '#database/rows';
import { readAppointmentsOfLines } from '#records/items/crewLines';
import { isMaterialNeeded } from '#records/items/materials/materialLines';
import { getRecalculationMode } from '#records/items/materials/materials';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { reportMaterialsTemplate } from '#templates/reports/sections/reportMaterialsTemplate';
import type { ReportSection } from '../build/section';

/** The types of packing material, in the order in which a report lists them. */
const materialTypes = ['Packing', 'Office', 'Crate', 'Container'];

/** The columns by which a report can sort the materials. The office lists them in a parameter of the report. */
const sortColumns = new Map<string, keyof JobLine>([
  ['Date', 'rcdateiso'],
  ['DiaryAction', 'rcdiary'],
  ['Description', 'rcdesc'],
]);

/** Sorts materials by their type, and then by the columns that the office has set, for example "Date,Description". */
function sortMaterials(lines: readonly JobLine[], columnNames = ''): JobLine[] {
  const columns = columnNames.split(',').flatMap((name) => sortColumns.get(name) ?? []);
  return lines.toSorted(
    comparatorFor<JobLine>([
      { by: ({ rctype }) => materialTypes.indexOf(rctype), as: 'number' },
      ...columns.map((by) => ({ by })),
    ]),
  );
}

/** Puts the description of each material's diary entry into the column `rcdiary`, because the report prints it. */
async function addEntryDescriptions(lines: readonly JobLine[]): Promise<JobLine[]> {
  const entries = await readAppointmentsOfLines(lines);
  return lines.map((line) => ({ ...line, rcdiary: entries.get(line.ddid)?.dddesc ?? line.rcdiary }));
}

/**
 * The section "Materials" of a report: the packing materials that the job needs. For the current job, the quantities
 * are calculated from the inventory first, as on the page "Materials".
 */
export const materials: ReportSection<JobLine[]> = {
  async load({ rp: jobNumber, settings }) {
    if (!jobNumber || settings.materials === 'No') return undefined;
    const isCurrentJob = jobNumber === current.removal.rnumber;
    // As when a page with materials opens ("show"), recalculate the materials of the current job ("true"). For other
    // jobs, `checkRecalc` can't do this.
    if (isCurrentJob) await remcost.checkRecalc('show', getRecalculationMode(), 'true');
    const allMaterials = await remcost.get({ rp: jobNumber, type: materialTypes.join(), reminvent: 'N' });
    const neededMaterials = allMaterials.filter(isMaterialNeeded);
    if (!neededMaterials.length) return undefined;
    return sortMaterials(await addEntryDescriptions(neededMaterials), settings.materialsorderbyfields);
  },
  draw: (lines, { settings }) => ({ reportMaterialsDiv: reportMaterialsTemplate(lines, settings) }),
};
