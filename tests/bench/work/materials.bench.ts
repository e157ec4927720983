import { test } from '../onDisk';
import { reportRatio } from '../report';

test('a tap on a quantity', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bench, navigate, remcost, setCurrentRemoval }) => {
    const painted = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    const button = () => document.querySelector<HTMLElement>('button.materialsCount');

    async function tapAmong(count: number, rpidnumber: string): Promise<number> {
      const line = { rpidnumber, rctype: 'Packing', rcest: '2', rcprice: '6.40', rcactrate: '3.20' };
      const lines = Array.from({ length: count }, (_, place) => ({ ...line, rcdesc: `Carton ${place}` }));
      await remcost.save(lines, { bypass: true });
      await setCurrentRemoval(rpidnumber);
      await navigate.toPage(`materials.html?isJob=true&count=${count}`);
      while (!button()) await painted();
      const tap = async () => {
        await painted();
        return bench.measureTime(() => {
          button()?.click();
          return painted();
        });
      };
      return (await bench.compare(31, { tap })).tap;
    }
    return { long: await tapAmong(1000, 'R10251'), short: await tapAmong(20, 'R10260') };
  });
  reportRatio('A tap among 1,000 materials, and among 20', times, 2);
});
