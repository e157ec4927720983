import { comparatorFor } from '#core/view/lists/sorting';
import type { Remcost } from '#database/rows';
import { readEntriesOfLines } from '#records/items/crewLines';
import { isNeeded } from '#records/items/materials/materialLines';
import { recalcMode } from '#records/items/materials/materials';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { reportMaterialsTemplate } from '#templates/reports/sections/reportMaterialsTemplate';
import type { Section } from '../build/section';

const types = ['Packing', 'Office', 'Crate', 'Container'];

const sortColumns = new Map<string, keyof Remcost>([
  ['Date', 'rcdateiso'],
  ['DiaryAction', 'rcdiary'],
  ['Description', 'rcdesc'],
]);

function inOrder(lines: readonly Remcost[], materialsorderbyfields = ''): Remcost[] {
  const named = materialsorderbyfields.split(',').flatMap((name) => sortColumns.get(name) ?? []);
  return lines.toSorted(
    comparatorFor<Remcost>([
      { by: ({ rctype }) => types.indexOf(rctype), as: 'number' },
      ...named.map((by) => ({ by })),
    ]),
  );
}

async function withActions(lines: readonly Remcost[]): Promise<Remcost[]> {
  const actions = await readEntriesOfLines(lines);
  return lines.map((line) => ({ ...line, rcdiary: actions.get(line.ddid)?.dddesc ?? line.rcdiary }));
}

/** The packing materials, brought in line with the inventory first, as the materials screen does. */
export const materials: Section<Remcost[]> = {
  async load({ rp, settings }) {
    if (!rp || settings.materials === 'No') return undefined;
    // It is always the current job that is recalculated: another job's report must leave it alone.
    if (rp === current.removal.rnumber) await remcost.checkRecalc('show', recalcMode(), 'true');
    const lines = (await remcost.get({ rp, type: types.join(), reminvent: 'N' })).filter(isNeeded);
    return lines.length ? inOrder(await withActions(lines), settings.materialsorderbyfields) : undefined;
  },
  draw: (lines, { settings }) => ({ reportMaterialsDiv: reportMaterialsTemplate(lines, settings) }),
};
