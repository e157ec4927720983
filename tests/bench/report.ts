const printResult = (title: string, result: string, isGood: boolean, limit: string): void =>
  console.log(`${title.padEnd(50)} ${result.padEnd(52)} ${isGood ? 'good ' : 'ABOVE'} (allowed ${limit})`);

const formatTime = ([name, milliseconds]: [string, number]): string =>
  `${name} ${milliseconds.toFixed(milliseconds < 10 ? 1 : 0).padStart(5)} ms`.padEnd(19);

/** Both times are measured in the same run, so that their ratio doesn't depend on the speed of the machine. */
export function reportRatio(title: string, times: Record<string, number>, limit: number): void {
  const [measured, reference] = Object.entries(times) as [[string, number], [string, number]];
  const ratio = measured[1] / reference[1];
  const result = `${formatTime(measured)} ${formatTime(reference)} ${ratio.toFixed(2)} times`;
  printResult(title, result, ratio <= limit, `${limit}`);
}

/** For values whose limit is the same on every machine, such as the size of a file. */
export const reportValue = (title: string, value: number, limit: number, unit: string): void =>
  printResult(title, `${value.toFixed(0)} ${unit}`, value <= limit, `${limit} ${unit}`);
