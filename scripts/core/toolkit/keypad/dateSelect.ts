import { html } from 'lit';
import { modals } from '#core/view/dialogs/modals';
import { translate } from '#session/language/translation';
import { plainDates } from '#values/time/dates';

interface DateOptions {
  /** The date that is shown at first, such as "2026-12-29". The default is today. */
  init?: string;
  title?: string;
}

/** Lets the user choose a date in a dialog. */
export const dateSelect = {
  /**
   * Opens the dialog. Returns the chosen date, such as "2026-12-29", or an empty text if the user has cleared the
   * field. Returns undefined if they cancel.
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
