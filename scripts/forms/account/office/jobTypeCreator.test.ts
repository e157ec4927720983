import { expect, test, vi } from 'vitest';
import type { DynamicModalDescription } from '#core/toolkit/editor/description';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { OpenForm } from '#core/toolkit/editor/openForm';
import { saveForm } from '#core/toolkit/editor/saving';
import { fillCodes } from '#session/codes.fixture';
import { blankRemoval, current } from '#session/current';
import { blankRow, type CodeRow } from '#session/rows';
import { addJTC } from './jobTypeCreator';
import { createJobTypeRequest } from './jobTypeRequest';

const open = vi.spyOn(dynamicModal, 'open').mockResolvedValue(undefined);

test.each([
  ['', '', '118.00', '1'],
  ['35.31', '2.5', '1.00', '2.5'],
])(
  'with "%s" feet and "%s" hours entered, the office is sent %s metres and %s hours',
  async (feet, hours, Volume, Hours) => {
    const code = (ctype: string, ccode: string, cvalue: string) => blankRow<CodeRow>({ ctype, ccode, cvalue });
    fillCodes([code('Setting', 'UserVolume', 'Feet'), code('SysParam', 'CF', 'Meters')]);
    current.removal = { ...blankRemoval(), rbrch: 'N', rmeters: '118.00' };
    await addJTC();
    const description = open.mock.lastCall?.[0] as unknown as DynamicModalDescription;
    const form = new OpenForm(description.values, description.item);
    expect([form.get('jtcVolume'), form.get('jtcHours')]).toEqual(['4167.13', '1']);
    if (feet) await form.change('jtcVolume', feet);
    if (hours) await form.change('jtcHours', hours);
    form.set('jtcJobType', 'LOCAL');
    const saved = await saveForm(form, { ...description, saveOverride: () => undefined }, Promise.resolve({}));
    const sent = createJobTypeRequest('R1', saved?.row ?? {});
    expect([Number(sent.Volume).toFixed(2), sent.Hours]).toEqual([Volume, Hours]);
  },
);
