import { effect } from '@preact/signals-core';
import { beforeEach, describe, expect, it } from 'vitest';
import { getBuffer, getBufferList, getSetting, isSettingApplicable, mergeCodes, setSetting } from './codes';
import { fillCodes } from './codes.fixture';
import { current } from './current';
import { blankRow, type CodeRow } from './rows';

const code = (ctype: string, ccode: string, columns: Partial<CodeRow> & { DELETE?: boolean } = {}) =>
  blankRow<CodeRow & { DELETE?: boolean }>({ ctype, ccode, rowid: '', cvalue: '', cdesc: '', ...columns });

const listed = (kind: string) => getBufferList(kind).map(({ rowid, ccode, cdesc }) => `${rowid} ${ccode} ${cdesc}`);

describe('settings', () => {
  it('read the user’s value, else the default, and follow a change at once', () => {
    fillCodes([code('Setting', 'Use24HourTime', { ckeyaction: 'No' })]);
    const seen: string[] = [];
    const stop = effect(() => void seen.push(getSetting('Use24HourTime').value));
    setSetting('Use24HourTime', 'Yes');
    setSetting('Unknown', 'Yes');
    setSetting('Use24HourTime', '');
    stop();
    expect(seen).toEqual(['No', 'Yes', '']);
    expect([getSetting('Unknown').value, getSetting('Unknown').record.cbranches]).toEqual(['', '']);
  });

  it('hand out copies', () => {
    fillCodes([code('Setting', 'Mode', { cvalue: 'Live' })]);
    getSetting('Mode').record.cvalue = 'Beta';
    expect(getSetting('Mode').record.cvalue).toBe('Live');
    expect(getSetting('Mode').check(' LIVE ')).toBe(true);
  });

  it('take the weights of the company when the user has no choice', () => {
    const company = code('SysParam', 'DisplayWeights', { cvalue: 'K', cdesc: 'Weights' });
    fillCodes([company, code('Setting', 'PreferredWeightDisplay', { cvalue: 'Lbs' })]);
    expect(getSetting('DisplayWeights').value).toBe('Lbs');
    setSetting('PreferredWeightDisplay', 'Disabled');
    expect(getSetting('DisplayWeights').value).toBe('K');
  });
});

describe('merging codes', () => {
  beforeEach(() =>
    fillCodes([
      code('Room', 'K', { rowid: '1', cdesc: 'Kitchen' }),
      code('Room', 'K', { rowid: '2', cdesc: 'Kitchenette' }),
      code('Room', 'H', { rowid: '3', cdesc: 'Hall' }),
    ]),
  );

  it('takes deleted rows out of the live list, and gives their key to a namesake', () => {
    const live = getBufferList('Room');
    mergeCodes([code('', '', { rowid: '2', DELETE: true }), code('', '', { rowid: '', DELETE: true })]);
    expect(live).toBe(getBufferList('Room'));
    expect(listed('Room')).toEqual(['1 K Kitchen', '3 H Hall']);
    expect(getBuffer('Room', 'K').value).toBe('Kitchen');
  });

  it('puts a row in the place of its older self, also when its code has changed', () => {
    mergeCodes([
      code('Room', 'HALL', { rowid: '3', cdesc: 'Entrance' }),
      code('Room', 'K', { rowid: '1', cdesc: 'Big kitchen' }),
      code('Room', 'B', { rowid: '4', cdesc: 'Bath' }),
      code('Lift', 'L', { rowid: '5', cdesc: 'Lift' }),
    ]);
    expect(listed('Room')).toEqual(['1 K Big kitchen', '2 K Kitchenette', '3 HALL Entrance', '4 B Bath']);
    expect(getBuffer('Room', 'H').value).toBe('');
    expect(getBuffer('Room', 'HALL').value).toBe('Entrance');
    expect(getBuffer('Lift', 'L').value).toBe('Lift');
  });

  it('leaves the key of a row that is now called otherwise to a namesake', () => {
    mergeCodes([code('Room', 'L', { rowid: '2', cdesc: 'Larder' })]);
    expect(['K', 'L'].map((key) => getBuffer('Room', key).value)).toEqual(['Kitchen', 'Larder']);
  });

  it('knows a row without a key by its code', () => {
    mergeCodes([code('Room', 'H', { cdesc: 'Hallway' })]);
    expect(listed('Room')).toEqual(['1 K Kitchen', '2 K Kitchenette', ' H Hallway']);
  });
});

describe('a setting meant for some jobs only', () => {
  it.each([
    ['types list the job’s', { cdomtypes: 'AB, CD' }, true],
    ['types list a longer one', { cdomtypes: 'ABC,CD' }, false],
    ['the job’s type is left out', { cextypes: 'CD,AB' }, false],
    ['a longer type is left out', { cextypes: 'ABC' }, true],
    ['branches of job and user', { cbranches: 'North Sea,LON' }, true],
    ['the job’s branch alone', { cbranches: 'LON' }, false],
  ])('%s', (_, columns, answer) => {
    current.user = blankRow<CodeRow>({ cbranch: 'North Sea' });
    fillCodes([code('Setting', 'Limited', columns)]);
    expect(isSettingApplicable('Limited', { rtype: 'AB', rbrch: 'LON' })).toBe(answer);
  });
});
