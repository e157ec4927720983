import { expect, test } from 'vitest';
import { readTarget } from '#core/navigation/menus/targets';
import { readAddress } from '#core/view/pages/address';
import { menuOperations } from '#forms/menu/menuForm';
import { menus } from './menus';

const views = import.meta.glob('../../views/*.ts');
const names = Object.keys(views).map((path) => path.replace(/.*\/|\.ts$/g, ''));

test('every menu entry leads somewhere', () => {
  const lost = menus.filter(({ ckeyaction = '', cdefault }) => {
    const target = readTarget(ckeyaction);
    if (target.kind === 'operation') return !Object.hasOwn(menuOperations, target.name);
    return target.kind === 'page' && cdefault !== 'Heading' && !names.includes(readAddress(target.address).name);
  });
  expect(lost).toEqual([]);
});
