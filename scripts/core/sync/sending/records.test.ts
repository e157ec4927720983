import { expect, it } from 'vitest';
import type { ChangeRow } from './changes';
import { foldChanges } from './records';

const log = (changes: string): ChangeRow[] =>
  changes.split(' ').map((change, place) => {
    const [status, data = ''] = change.split(':');
    return { tableID: place + 1, stable: 'Custcon', sid: '5', sfk: 'R1', sstatus: status as 'A', sdata: data };
  });

it.each([
  ['A M:ccname M:ccfirst', 'A', undefined],
  ['M:ccname M:ccfirst,ccadd1', 'M', ['ccname', 'ccfirst', 'ccadd1']],
  ['M:ccname M', 'M', undefined],
  ['M M:ccname', 'M', undefined],
  ['M:ccname D:{}', 'D', undefined],
  ['A D:{} A M:ccname', 'A', undefined],
])('%s goes as one %s', (changes, status, columns) => {
  const [record, ...others] = foldChanges(log(changes).toReversed());
  expect([record?.status, record?.columns, others]).toEqual([status, columns, []]);
});
