import { expect, test } from 'vitest';
import { isMenuEntryHidden } from '#core/navigation/menus/hiddenEntries';
import { parseMenuTarget } from '#core/navigation/menus/targets';
import { parseAddress } from '#core/view/pages/address';
import { menuOperations } from '#forms/menu/menuForm';
import { blankDiary, blankRemoval } from '#session/current';
import { officeMenuCodes } from './menus';

const pageFiles = import.meta.glob('../../views/*.ts');
const pageNames = Object.keys(pageFiles).map((path) => path.replace(/.*\/|\.ts$/g, ''));

test('every menu entry opens a page that exists, or starts an operation that the app knows', () => {
  const entriesWithoutTarget = officeMenuCodes.filter(({ ckeyaction = '', cdefault }) => {
    const target = parseMenuTarget(ckeyaction);
    if (target.kind === 'operation') return !Object.hasOwn(menuOperations, target.name);
    return target.kind === 'page' && cdefault !== 'Heading' && !pageNames.includes(parseAddress(target.address).name);
  });
  expect(entriesWithoutTarget).toEqual([]);
});

test.each(['Uplift', 'Delivery'])(
  'the last task of an appointment is "Job finished", because it completes the appointment: %s',
  (ddkeyaction) => {
    const appointment = {
      menuMode: 'Daily',
      removal: { ...blankRemoval(), rtype: 'DOM' },
      diary: { ...blankDiary(), ddkeyaction },
    };
    const tasks = officeMenuCodes.filter(
      (menu) => menu.cprogram === 'Jobs' && !isMenuEntryHidden({ menu, ...appointment }),
    );
    expect(tasks.at(-1)?.ccode).toBe('JobFinished');
  },
);
