import { expect, test } from 'vitest';
import { isEntryHidden } from '#core/navigation/menus/hiddenEntries';
import { parseTarget } from '#core/navigation/menus/targets';
import { parseAddress } from '#core/view/pages/address';
import { menuOperations } from '#forms/menu/menuForm';
import { blankDiary, blankRemoval } from '#session/current';
import { officeMenuCodes } from './menus';

const views = import.meta.glob('../../views/*.ts');
const names = Object.keys(views).map((path) => path.replace(/.*\/|\.ts$/g, ''));

test('every menu entry leads somewhere', () => {
  const lost = officeMenuCodes.filter(({ ckeyaction = '', cdefault }) => {
    const target = parseTarget(ckeyaction);
    if (target.kind === 'operation') return !Object.hasOwn(menuOperations, target.name);
    return target.kind === 'page' && cdefault !== 'Heading' && !names.includes(parseAddress(target.address).name);
  });
  expect(lost).toEqual([]);
});

test.each(['Uplift', 'Delivery'])(
  'nothing is left to do at the house when the answers close a visit: %s',
  (ddkeyaction) => {
    const visit = {
      menuMode: 'Daily',
      removal: { ...blankRemoval(), rtype: 'DOM' },
      diary: { ...blankDiary(), ddkeyaction },
    };
    const tasks = officeMenuCodes.filter((menu) => menu.cprogram === 'Jobs' && !isEntryHidden({ menu, ...visit }));
    expect(tasks.at(-1)?.ccode).toBe('JobFinished');
  },
);
