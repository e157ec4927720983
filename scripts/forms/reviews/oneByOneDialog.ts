import { signal } from '@preact/signals-core';
import { html } from 'lit';
import type { Question } from '#core/review/question';
import type { QuestionHost } from '#core/review/view/host';
import { reviewListTemplate } from '#core/review/view/reviewListTemplate';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { pause } from '#device/timing';
import { translate } from '#session/language/translation';
import { splitIntoSteps } from './questionSteps';

/** Long enough to see that the answer was taken, and for a second tap to land on the same question. */
export const waitForFade = (): Promise<void> => pause(300);

/** A review in a window, one question at a time. */
export class OneByOneDialog {
  readonly position = signal(0);
  readonly isOpen = signal(false);
  readonly #leaving = signal(false);
  readonly #host: QuestionHost;
  close = (): void => {};

  constructor(host: QuestionHost) {
    const finalSave: QuestionHost['onAnswered'] = (question, goNext) => {
      void host.onAnswered?.(question, goNext);
      return goNext && this.#moveOn(question);
    };
    this.#host = { ...host, onAnswered: finalSave };
  }

  async edit(title: string): Promise<void> {
    if (!this.#steps().length) return;
    this.isOpen.value = true;
    await modals.show((close) => {
      this.close = close;
      const steps = this.#steps();
      const at = Math.min(this.position.value, steps.length - 1);
      return {
        id: 'editReview',
        layout: 'tall',
        title,
        content: html`
          <p id="qCount" role="status">${translate('Question %1 of %2', [at + 1, steps.length])}</p>
          <div id="reviewEditDiv">${reviewListTemplate(this.#host, steps[at] ?? [], () => this.#leaving.value)}</div>`,
        buttons: [
          { text: 'Show All', run: () => close() },
          { text: 'Prev', allowsDoubleTap: true, run: () => this.getPrevious() },
          { text: 'Next', primary: at < steps.length - 1, allowsDoubleTap: true, run: () => this.getNext() },
          { text: 'Save', run: () => close() },
        ],
      };
    });
    this.isOpen.value = false;
  }

  async getPrevious(): Promise<void> {
    if (this.position.value > 0) this.position.value--;
    else await message.alert('You are on the First Item', { title: 'First Item' });
  }

  async getNext(): Promise<void> {
    // The answer just given may bring in the very question that comes next.
    await this.#host.review.waitUntilStored();
    if (this.position.value < this.#steps().length - 1) this.position.value++;
    else await message.alert('You are on the Last Item', { title: 'Last Item' });
  }

  #steps(): Question[][] {
    return splitIntoSteps(this.#host.review.questions.value);
  }

  async #moveOn({ id }: Question): Promise<void> {
    if (this.#leaving.value) return;
    this.#leaving.value = true;
    await waitForFade();
    this.#leaving.value = false;
    const isStillThere = this.#steps()[this.position.value]?.some((question) => question.id === id);
    if (this.isOpen.value && isStillThere) await this.getNext();
  }
}
