/**
 * Numbers the loads of one thing, so that a late answer never covers a newer one. A `DataSource` does so by itself.
 *
 *     const isNewest = load();               // const load = newest();  beside the module
 *     const tasks = await remcost.get(today);
 *     if (isNewest()) day.value = tasks;
 */
export function trackLatest(): () => () => boolean {
  let last = 0;
  return () => {
    const mine = ++last;
    return () => mine === last;
  };
}
