import { effect } from '@preact/signals-core';
import { describe, expect, it } from 'vitest';
import { getSetting, isSettingApplicable, setSetting } from './codes';
import { fillCodes } from './codes.fixture';
import { current } from './current';
import { blankRow, type CodeRow } from './rows';

const code = (ctype: string, ccode: string, columns: Partial<CodeRow> = {}) =>
  blankRow<CodeRow>({ ctype, ccode, cvalue: '', cdesc: '', ...columns });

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
