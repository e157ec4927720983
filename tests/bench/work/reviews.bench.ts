import { test } from '../onDisk';
import { reportRatio } from '../report';

test('an answer in a long review', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bench, database, loadCodesAll, navigate, setCurrentRemoval }) => {
    const questions = (cdefault: string, length: number) =>
      Array.from({ length }, (_, csort) => {
        return {
          ctype: 'Rating',
          cdefault,
          ccode: `${cdefault}${csort}`,
          cdesc: `Is room ${csort} empty?`,
          cex: 'r',
          csort,
        };
      });
    await database.save('Code', [...questions('Long', 300), ...questions('Short', 10)], { bypass: true });
    await loadCodesAll();
    await setCurrentRemoval('R10234');

    const drawn = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    const other = () => document.querySelector<HTMLElement>('.question [aria-pressed="false"]');
    const answerIn = (type: string) => async () => {
      await navigate.toPage(`review.html?isJob=true&submenu=${type}`);
      for (const end = performance.now() + 10_000; !other(); await drawn())
        if (performance.now() > end) throw new Error('No questions came.');
      const times: number[] = [];
      for (let round = 0; round < 9; round++) {
        await drawn();
        const pressed = other();
        const start = performance.now();
        pressed?.click();
        await drawn();
        times.push(performance.now() - start);
        if (pressed === other()) throw new Error('The answer was not there in time.');
      }
      return bench.median(times);
    };
    return bench.compare(5, { '300 long': answerIn('Long'), '10 long': answerIn('Short') });
  });
  reportRatio('An answer among 300 questions, and among 10', times, 1.5);
});
