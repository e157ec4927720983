/**
 * Numbers the loads of some data, so that a slow one doesn't overwrite the result of a newer one. A `DataSource` does
 * this by itself.
 *
 *     const startLoad = trackLatestCall(); // once
 *
 *     const isLatest = startLoad(); // for each load
 *     const tasks = await remcost.get(today);
 *     if (isLatest()) day.value = tasks;
 */
export function trackLatestCall(): () => () => boolean {
  let latestNumber = 0;
  return () => {
    const ownNumber = ++latestNumber;
    return () => ownNumber === latestNumber;
  };
}
