import { expect, test, vi } from 'vitest';
import type { DynamicModalDescription } from '#core/toolkit/editor/description';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { OpenForm } from '#core/toolkit/editor/openForm';
import { saveForm } from '#core/toolkit/editor/saving';
import { fillCodes } from '#session/codes.fixture';
import { blankRemoval, current } from '#session/current';
import { blankRow, type ReferenceRow } from '#session/rows';
import { addJTC } from './jobTypeCreator';
import { createMoveChargesRequest } from './jobTypeRequest';

const open = vi.spyOn(dynamicModal, 'open').mockResolvedValue(undefined);

test.each([
  ['', '', '118.00', '1'],
  ['35.31', '2.5', '1.00', '2.5'],
])(
  'after "%s" cubic feet and "%s" hours were entered, the request to the server has %s cubic metres and %s hours',
  async (feet, hours, Volume, Hours) => {
    const createCode = (ctype: string, ccode: string, cvalue: string) =>
      blankRow<ReferenceRow>({ ctype, ccode, cvalue });
    fillCodes([createCode('Setting', 'UserVolume', 'Feet'), createCode('SysParam', 'CF', 'Meters')]);
    current.removal = { ...blankRemoval(), rbrch: 'N', rmeters: '118.00' };
    await addJTC();
    const description = open.mock.lastCall?.[0] as unknown as DynamicModalDescription;
    const form = new OpenForm(description.values, description.item);
    expect([form.get('jtcVolume'), form.get('jtcHours')]).toEqual(['4167.13', '1']);
    if (feet) await form.change('jtcVolume', feet);
    if (hours) await form.change('jtcHours', hours);
    form.set('jtcJobType', 'LOCAL');
    const savedForm = await saveForm(form, { ...description, saveOverride: () => undefined }, Promise.resolve({}));
    const request = createMoveChargesRequest('R1', savedForm?.row ?? {});
    expect([Number(request.Volume).toFixed(2), request.Hours]).toEqual([Volume, Hours]);
  },
);
