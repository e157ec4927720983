import { test } from '../onDisk';
import { reportRatio } from '../report';

test('scans into a long list', async ({ phone }) => {
  await phone.startWork();
  await phone.open('locateObject.html');
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ database, loadCodesAll }) => {
    const objects = Array.from({ length: 20_000 }, (_, n) => ({ ctype: 'Object', ccode: `B${n}`, cnumber: `${n}A` }));
    await database.save('Code', objects, { bypass: true });
    await loadCodesAll();

    const drawn = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    let count = 0;
    const scan = () => {
      for (const key of [...`${count++}A`, 'Enter']) dispatchEvent(new KeyboardEvent('keydown', { key }));
    };
    async function middleOfEleven(): Promise<number> {
      const times: number[] = [];
      while (times.length < 11) {
        await drawn();
        const start = performance.now();
        scan();
        await drawn();
        times.push(performance.now() - start);
      }
      if (!document.querySelector('.objectHeading')?.textContent?.endsWith(` ${count}`))
        throw new Error('Scans were lost.');
      return times.sort((a, b) => a - b)[5]!;
    }
    const first = await middleOfEleven();
    while (count < 1000) scan();
    return { '1,000th': await middleOfEleven(), first };
  });
  reportRatio('A scan into the list of objects', times, 2);
});
