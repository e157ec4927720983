import { navigate } from '#core/navigation/navigate';

/** The address names the object: the way back from another page must not find some other row under its id. */
export const openObject = (id: number, table: 'Code' | 'Remcost'): Promise<unknown> =>
  navigate.toPage(`object.html?table=${table}&id=${id}`);
