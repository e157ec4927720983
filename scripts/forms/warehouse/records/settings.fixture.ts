import { fillCodes } from '#session/codes.fixture';
import { blankRow, type CodeRow } from '#session/rows';

const codes = (ctype: string, values: Record<string, string>): CodeRow[] =>
  Object.entries(values).map(([ccode, cvalue]) => blankRow<CodeRow>({ ctype, ccode, cvalue }));

/** A company that measures in centimetres and kilograms, with these settings and parameters besides. */
export const fillSettings = (settings: Record<string, string>, parameters: Record<string, string> = {}): void =>
  fillCodes([
    ...codes('Setting', { PreferredMeasure: 'cm', PreferredWeightDisplay: 'Kgs', ...settings }),
    ...codes('SysParam', { LinearMeasurement: 'cm', ...parameters }),
  ]);
