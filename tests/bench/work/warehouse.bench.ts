/*
 * Feeds simulated scans to the page as key presses and compares the median time of eleven scans
 * into an empty list with that of eleven more once 1,000 objects are listed. The 20,000 known
 * objects are stored and loaded first, so the size of the catalogue is the same for both medians.
 */
import { test } from '../onDisk';
import { reportRatio } from '../report';

test('a scanned object is added to a list of 1,000 objects as fast as to an empty one', async ({ phone }) => {
  await phone.startWork();
  await phone.open('locateObject.html');
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ database, loadCodesAll }) => {
    const objects = Array.from({ length: 20_000 }, (_, n) => ({ ctype: 'Object', ccode: `B${n}`, cnumber: `${n}A` }));
    await database.save('Code', objects, { bypass: true });
    await loadCodesAll();

    const waitForPaint = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    let scanCount = 0;
    // Scan 12 types "1", "2", "A" and Enter, which matches the object with the cnumber "12A". The
    // counter never goes back, so no object is scanned twice.
    const scanNextObject = () => {
      for (const key of [...`${scanCount++}A`, 'Enter']) dispatchEvent(new KeyboardEvent('keydown', { key }));
    };
    async function measureMedianOfElevenScans(): Promise<number> {
      const times: number[] = [];
      while (times.length < 11) {
        await waitForPaint();
        const start = performance.now();
        scanNextObject();
        await waitForPaint();
        times.push(performance.now() - start);
      }
      // The heading of the list ends with the number of objects.
      if (!document.querySelector('.objectHeading')?.textContent?.endsWith(` ${scanCount}`))
        throw new Error('Scans were lost.');
      // Index 5 of eleven sorted times is the middle one.
      return times.sort((a, b) => a - b)[5]!;
    }
    const first = await measureMedianOfElevenScans();
    // The first median has used 11 scans, so this adds 989 without timing them.
    while (scanCount < 1000) scanNextObject();
    return { '1,000th': await measureMedianOfElevenScans(), first };
  });
  reportRatio('A scan into the list of objects', times, 2);
});
