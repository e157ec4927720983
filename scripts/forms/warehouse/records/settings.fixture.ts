/*
 * Fills the codes for a test with rows of the types Setting and SysParam, built from plain
 * objects. Values that the caller passes replace the defaults, because they are spread after them.
 */
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type ReferenceRow } from '#session/rows';

const createCodes = (ctype: string, values: Record<string, string>): ReferenceRow[] =>
  Object.entries(values).map(([ccode, cvalue]) => blankRow<ReferenceRow>({ ctype, ccode, cvalue }));

/** By default, the company measures in centimetres and kilograms. */
export const fillSettings = (settings: Record<string, string>, parameters: Record<string, string> = {}): void =>
  fillCodes([
    ...createCodes('Setting', { PreferredMeasure: 'cm', PreferredWeightDisplay: 'Kgs', ...settings }),
    ...createCodes('SysParam', { LinearMeasurement: 'cm', ...parameters }),
  ]);
