import { navigate } from '#core/navigation/navigate';
import { bb } from '#session/bb';

/** The address names the object too: the way back from another page must not find some other row under its id. */
export async function openObject(id: number, table: 'Code' | 'Remcost'): Promise<void> {
  bb.set('objectTableId', id);
  bb.set('ObjectForm', table);
  await navigate.toPage(`object.html?table=${table}&id=${id}`);
}
