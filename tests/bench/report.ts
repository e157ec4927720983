const line = (what: string, found: string, isGood: boolean, most: string): void =>
  console.log(`${what.padEnd(50)} ${found.padEnd(52)} ${isGood ? 'good ' : 'ABOVE'} (allowed ${most})`);

const time = ([name, milliseconds]: [string, number]): string =>
  `${name} ${milliseconds.toFixed(milliseconds < 10 ? 1 : 0).padStart(5)} ms`.padEnd(19);

/** Prints two times of the same run, so that their ratio holds on any machine: our way, and what it is measured by. */
export function reportRatio(what: string, times: Record<string, number>, most: number): void {
  const [first, second] = Object.entries(times) as [[string, number], [string, number]];
  const ratio = first[1] / second[1];
  line(what, `${time(first)} ${time(second)} ${ratio.toFixed(2)} times`, ratio <= most, `${most}`);
}

/** What has a limit of its own, whatever the machine. */
export const reportValue = (what: string, found: number, most: number, unit: string): void =>
  line(what, `${found.toFixed(0)} ${unit}`, found <= most, `${most} ${unit}`);
