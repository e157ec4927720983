/**
 * Numbers the loads of one list, so that a late answer never covers a newer one.
 *
 *     const isNewest = load();               // const load = newest();  beside the module
 *     const rows = await removal.getByUser(filter);
 *     if (isNewest()) lists.setList(jobs, rows);
 */
export function newest(): () => () => boolean {
  let last = 0;
  return () => {
    const mine = ++last;
    return () => mine === last;
  };
}
