import { bb } from '#session/bb';
import { varcheck } from '#values/varcheck';
import { asksNothing, type Filled, type Rule } from '../base/filter';
import { record } from '../base/record';

/** Further copies of a day's review carry a suffix behind the date: `sw` reads them along. */
const reviewKey: Rule<'Rating'> = (val, { sw, rpidnumber }) =>
  sw === true && varcheck.isValid(rpidnumber)
    ? { name: 'rpidnumber', op: 'sw', val: rpidnumber }
    : { name: 'rpidnumber', op: 'eq', val };

/** Who names a row or a diary entry says himself what he wants. */
const isNamed = (filter: Filled): boolean =>
  ['mid', 'rowid', 'raid', 'tid', 'ddid'].some((key) => varcheck.isValid(filter[key]));

export const ratingTable = record('Rating', {
  label: 'Review',
  key: 'raid',
  filter: {
    rowid: 'rowid',
    rp: reviewKey,
    rpidnumber: reviewKey,
    sw: asksNothing,
    type: ['in', 'ratype'],
    typesw: ['sw', 'ratype'],
    code: 'racode',
    ddid: 'ddid',
    rcid: 'rcid',
    riid: 'riid',
    inid: 'inid',
    date: 'radate',
    answer: (answer) => (answer === 'Incomplete' ? { name: 'raanswer', op: 'eq' } : undefined),
  },
  either: [['mid', 'rowid', 'raid']],
  unasked: (filter) => (isNamed(filter) || bb.get('isDiary') === true ? undefined : { name: 'ddid', op: 'eq' }),
  dateField: 'radateiso',
  sort: { order: 'intSort', intSort: 'rasort' },
});
