/*
 * Measures the time from a tap on an unselected answer to the next paint, on a page with 300
 * questions and on one with 10, and reports the ratio with the factor 1.5. Both sets are saved in
 * one go before either page is opened, so the stored data is the same in both cases and just the
 * number of questions shown differs.
 */
import { test } from '../onDisk';
import { reportRatio } from '../report';

test('an answer is shown as fast among 300 questions as among 10', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bench, database, loadCodesAll, navigate, setCurrentRemoval }) => {
    const createQuestions = (cdefault: string, length: number) =>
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
    await database.save('Code', [...createQuestions('Long', 300), ...createQuestions('Short', 10)], { bypass: true });
    await loadCodesAll();
    await setCurrentRemoval('R10234');

    // The timer is set inside the frame callback, so it normally fires after that frame has been
    // painted, and the measured time includes layout and painting.
    const waitForPaint = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    const findUnselectedAnswer = () => document.querySelector<HTMLElement>('.question [aria-pressed="false"]');
    const measureAnswers = (type: string) => async () => {
      await navigate.toPage(`review.html?isJob=true&submenu=${type}`);
      const deadline = performance.now() + 10_000;
      while (!findUnselectedAnswer()) {
        if (performance.now() > deadline) throw new Error('No questions came.');
        await waitForPaint();
      }
      const times: number[] = [];
      for (let round = 0; round < 9; round++) {
        await waitForPaint();
        const answer = findUnselectedAnswer();
        const start = performance.now();
        answer?.click();
        await waitForPaint();
        times.push(performance.now() - start);
        // A tapped answer that is still the first unselected one has not changed within the
        // measured time. If no answer is left, both values are null, and this throws too.
        if (answer === findUnselectedAnswer()) throw new Error('The answer was not there in time.');
      }
      return bench.median(times);
    };
    return bench.compare(5, { '300 long': measureAnswers('Long'), '10 long': measureAnswers('Short') });
  });
  reportRatio('An answer among 300 questions, and among 10', times, 1.5);
});
