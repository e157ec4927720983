import { expect, test } from 'vitest';
import { Visit } from '#core/view/pages/visit';
import { current } from '#session/current';
import { locateObjectForm } from './locateObjectForm';

const open = () => {
  locateObjectForm.reset();
  locateObjectForm.show({ visit: new Visit(), params: {}, isReturn: false });
  return locateObjectForm.scanned.rows.map(({ objectnumber }) => objectnumber);
};

test('the list of scanned objects outlives the app, for the user who has made it', () => {
  current.user = { ...current.user, ccode: 'KB' };
  open();
  for (const code of ['20001A', '20002A', '20002A', '99']) locateObjectForm.add(code);
  locateObjectForm.remove(locateObjectForm.scanned.rows[2]!);
  expect(open()).toEqual(['20001A', '20002A']);
  current.user = { ...current.user, ccode: 'JS' };
  expect(open()).toEqual([]);
});
