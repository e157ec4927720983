import { html } from 'lit';
import { modals } from '#core/view/dialogs/modals';
import { translate } from '#session/language/translation';
import { plainDates } from '#values/time/dates';

interface DateOptions {
  /** Such as "2026-12-29". The default is today. */
  init?: string;
  title?: string;
}

export const dateSelect = {
  /**
   * Returns a text such as "2026-12-29", an empty text if the user has cleared the field, or undefined if they cancel.
   */
  openDate({ init: givenDate, title = 'Select Date' }: DateOptions = {}): Promise<string | undefined> {
    const initialDate = givenDate || plainDates.toIso();
    let date = initialDate;
    const updateDate = ({ target }: Event) => {
      date = (target as HTMLInputElement).value;
    };
    return modals.show<string>((close) => ({
      id: 'dateModal',
      title,
      content: html`
        <label class="field">
          <span>${translate('Date')}</span>
          <input type="date" value=${initialDate} data-focus @input=${updateDate}>
        </label>`,
      buttons: [
        { text: 'Cancel', run: () => close() },
        { text: 'OK', run: () => close(date) },
      ],
    }));
  },
};
