import { comparatorFor } from '#core/view/lists/sorting';
import type { JobLine } from '#database/rows';
import { readAppointmentsOfLines } from '#records/items/crewLines';
import { isMaterialNeeded } from '#records/items/materials/materialLines';
import { getRecalculationMode } from '#records/items/materials/materials';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { reportMaterialsTemplate } from '#templates/reports/sections/reportMaterialsTemplate';
import type { ReportSection } from '../build/section';

/** In the order in which a report lists them. */
const materialTypes = ['Packing', 'Office', 'Crate', 'Container'];

const sortColumns = new Map<string, keyof JobLine>([
  ['Date', 'rcdateiso'],
  ['DiaryAction', 'rcdiary'],
  ['Description', 'rcdesc'],
]);

/** The office sets `columnNames`, for example "Date,Description". */
function sortMaterials(lines: readonly JobLine[], columnNames = ''): JobLine[] {
  const columns = columnNames.split(',').flatMap((name) => sortColumns.get(name) ?? []);
  return lines.toSorted(
    comparatorFor<JobLine>([
      { by: ({ rctype }) => materialTypes.indexOf(rctype), as: 'number' },
      ...columns.map((by) => ({ by })),
    ]),
  );
}

/** Puts the description of each diary entry into the column `rcdiary`, because the report prints this column. */
async function addEntryDescriptions(lines: readonly JobLine[]): Promise<JobLine[]> {
  const entries = await readAppointmentsOfLines(lines);
  return lines.map((line) => ({ ...line, rcdiary: entries.get(line.ddid)?.dddesc ?? line.rcdiary }));
}

export const materials: ReportSection<JobLine[]> = {
  async load({ rp: jobNumber, settings }) {
    if (!jobNumber || settings.materials === 'No') return undefined;
    const isCurrentJob = jobNumber === current.removal.rnumber;
    // Recalculate the materials of the current job ("true"), as when the page "Materials" opens ("show"). For another
    // job, `checkRecalc` can't do this.
    if (isCurrentJob) await remcost.checkRecalc('show', getRecalculationMode(), 'true');
    const allMaterials = await remcost.get({ rp: jobNumber, type: materialTypes.join(), reminvent: 'N' });
    const neededMaterials = allMaterials.filter(isMaterialNeeded);
    if (!neededMaterials.length) return undefined;
    return sortMaterials(await addEntryDescriptions(neededMaterials), settings.materialsorderbyfields);
  },
  draw: (lines, { settings }) => ({ reportMaterialsDiv: reportMaterialsTemplate(lines, settings) }),
};
