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

/**
 * An answered question fades out before the next one appears. The user sees that their answer was accepted, and a
 * second tap still hits the same question.
 */
export const waitForFade = (): Promise<void> => pause(300);

export class OneByOneDialog {
  readonly position = signal(0);
  readonly isOpen = signal(false);
  readonly #isFadingOut = signal(false);
  readonly #host: QuestionHost;
  close = (): void => {};

  constructor(host: QuestionHost) {
    const onAnswered: QuestionHost['onAnswered'] = (question, goNext) => {
      void host.onAnswered?.(question, goNext);
      return goNext && this.#showNextAfterFade(question);
    };
    this.#host = { ...host, onAnswered };
  }

  async edit(title: string): Promise<void> {
    if (!this.#steps().length) return;
    this.isOpen.value = true;
    await modals.show((close) => {
      this.close = close;
      const steps = this.#steps();
      const index = Math.min(this.position.value, steps.length - 1);
      return {
        id: 'editReview',
        layout: 'tall',
        title,
        content: html`
          <p id="qCount" role="status">${translate('Question %1 of %2', [index + 1, steps.length])}</p>
          <div id="reviewEditDiv">${reviewListTemplate(this.#host, steps[index] ?? [], () => this.#isFadingOut.value)}</div>`,
        buttons: [
          { text: 'Show All', run: () => close() },
          { text: 'Prev', allowsDoubleTap: true, run: () => this.getPrevious() },
          { text: 'Next', primary: index < steps.length - 1, allowsDoubleTap: true, run: () => this.getNext() },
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
    // Wait until the answer is stored, because it may add a follow-up question, which then comes next.
    await this.#host.review.waitUntilStored();
    if (this.position.value < this.#steps().length - 1) this.position.value++;
    else await message.alert('You are on the Last Item', { title: 'Last Item' });
  }

  #steps(): Question[][] {
    return splitIntoSteps(this.#host.review.questions.value);
  }

  async #showNextAfterFade({ id }: Question): Promise<void> {
    if (this.#isFadingOut.value) return;
    this.#isFadingOut.value = true;
    await waitForFade();
    this.#isFadingOut.value = false;
    const isStillVisible = this.#steps()[this.position.value]?.some((question) => question.id === id);
    if (this.isOpen.value && isStillVisible) await this.getNext();
  }
}
