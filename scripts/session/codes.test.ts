/*
 * Checks how settings are read from the reference data in memory, changed there and matched to a
 * job. Each test calls `fillCodes` before it reads a setting, since all tests share one buffer,
 * which would otherwise still hold the rows of the previous test.
 */
import { effect } from '@preact/signals-core';
import { describe, expect, it } from 'vitest';
import { getSetting, isSettingApplicable, setSetting } from './codes';
import { fillCodes } from './codes.fixture';
import { current } from './current';
import { blankRow, type ReferenceRow } from './rows';

const createCode = (ctype: string, ccode: string, columns: Partial<ReferenceRow> = {}) =>
  blankRow<ReferenceRow>({ ctype, ccode, cvalue: '', cdesc: '', ...columns });

describe('settings', () => {
  it('have the user’s value or else the default, and effects run again after a change', () => {
    // `cvalue` is empty, so the value comes from `ckeyaction`, and the effect records "No" as soon
    // as it is created.
    fillCodes([createCode('Setting', 'Use24HourTime', { ckeyaction: 'No' })]);
    const values: string[] = [];
    const stop = effect(() => void values.push(getSetting('Use24HourTime').value));
    setSetting('Use24HourTime', 'Yes');
    // There is no such code, so `setBuffer` returns before it sets the signal, and `values` gets
    // no entry.
    setSetting('Unknown', 'Yes');
    // The default isn't looked up again after a change, so the effect records an empty text and
    // not "No".
    setSetting('Use24HourTime', '');
    stop();
    expect(values).toEqual(['No', 'Yes', '']);
    expect([getSetting('Unknown').value, getSetting('Unknown').record.cbranches]).toEqual(['', '']);
  });

  it('are returned as copies, so that a change of one doesn’t change the setting', () => {
    fillCodes([createCode('Setting', 'Mode', { cvalue: 'Live' })]);
    getSetting('Mode').record.cvalue = 'Beta';
    expect(getSetting('Mode').record.cvalue).toBe('Live');
    expect(getSetting('Mode').check(' LIVE ')).toBe(true);
  });

  it('show weights in the company’s unit if the user has disabled theirs', () => {
    // The two columns differ because an entry of this type first gets its value from `cdesc`. The
    // result "K" proves that `getWeightSetting` replaces "Weights" with `cvalue`.
    const companyWeights = createCode('SysParam', 'DisplayWeights', { cvalue: 'K', cdesc: 'Weights' });
    fillCodes([companyWeights, createCode('Setting', 'PreferredWeightDisplay', { cvalue: 'Lbs' })]);
    expect(getSetting('DisplayWeights').value).toBe('Lbs');
    setSetting('PreferredWeightDisplay', 'Disabled');
    expect(getSetting('DisplayWeights').value).toBe('K');
  });
});

describe('for a job of the type "AB" in the branch "LON", a setting applies or not if', () => {
  it.each([
    ['it is limited to types that include "AB"', { cdomtypes: 'AB, CD' }, true],
    ['it is limited to types of which one begins with "AB"', { cdomtypes: 'ABC,CD' }, false],
    ['the type "AB" is excluded', { cextypes: 'CD,AB' }, false],
    ['a type is excluded that begins with "AB"', { cextypes: 'ABC' }, true],
    ['it is limited to the branches of the job and of the user', { cbranches: 'North Sea,LON' }, true],
    ['it is limited to the branch of the job, and the user has another one', { cbranches: 'LON' }, false],
  ])('%s', (_, columns, isApplicable) => {
    // A space also separates list entries, so this branch is found as two adjacent words: " North
    // Sea " in " North Sea LON ".
    current.user = blankRow<ReferenceRow>({ cbranch: 'North Sea' });
    fillCodes([createCode('Setting', 'Limited', columns)]);
    expect(isSettingApplicable('Limited', { rtype: 'AB', rbrch: 'LON' })).toBe(isApplicable);
  });
});
