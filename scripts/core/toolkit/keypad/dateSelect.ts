import { html } from 'lit';
import { modals } from '#core/view/dialogs/modals';
import { translate } from '#session/language/translation';
import { plainDates } from '#values/time/dates';

interface DateOptions {
  /** An ISO date. Left out, it is today. */
  init?: string;
  title?: string;
}

export const dateSelect = {
  /** Answers an ISO date, the empty text when the box was emptied, and nothing for a cancel. */
  openDate({ init, title = 'Select Date' }: DateOptions = {}): Promise<string | undefined> {
    const first = init || plainDates.toIso();
    let date = first;
    const keep = ({ target }: Event) => {
      date = (target as HTMLInputElement).value;
    };
    return modals.show<string>((close) => ({
      id: 'dateModal',
      title,
      content: html`
        <label class="field">
          <span>${translate('Date')}</span>
          <input type="date" value=${first} data-focus @input=${keep}>
        </label>`,
      buttons: [
        { text: 'Cancel', run: () => close() },
        { text: 'OK', run: () => close(date) },
      ],
    }));
  },
};
