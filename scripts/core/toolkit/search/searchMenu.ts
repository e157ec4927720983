/*
 * Shows a dialog with inputs for the given fields and turns what was entered into conditions. Each
 * input is named after the place of its field, and `conditionsOf` finds the texts by the same
 * names, so both must count the same array. All inputs write into one signal, which is created for
 * each dialog, so a new dialog starts empty.
 */
import { type Signal, signal } from '@preact/signals-core';
import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import { modals } from '#core/view/layers/modals';
import type { QueryCondition } from '#database/reading/query';
import type { TableName } from '#database/rows';
import { translate } from '#session/language/translation';
import { globalLookup } from '../lookup/globalLookup';
import { conditionsOf, type SearchField, type SearchTexts } from './searchFields';

type Field = Omit<SearchField<TableName>, 'value'>;

/**
 * A `click` of the field replaces the lookup entirely. Otherwise the lookup lists descriptions in
 * their stored wording, not in the company's.
 */
async function lookup({ code, field, click }: Field): Promise<string | undefined> {
  if (click) return click();
  return (await globalLookup.pick({ kind: code, result: field ?? 'ccode', translate: false }))?.value;
}

function input(field: Field, name: string, label: string, texts: Signal<SearchTexts>) {
  const enter = (text?: string) => {
    // Undefined means that nothing was chosen, so the typed text stays. An empty text is stored,
    // which lets the user clear an input. The object is copied because the signal only notices a
    // new value, not a change inside the old one.
    if (text !== undefined) texts.value = { ...texts.value, [name]: text };
  };
  const button = () => html`
    <button type="button" class="quiet" aria-label=${translate('Look up %1', label)}
      @click=${async () => enter(await lookup(field))}>${icon(field.icon ?? 'lookup')}</button>`;
  return html`
    <div class="lookupField">
      <label class="field">
        <span>${label}:</span>
        <input name=${name} type=${field.type === 'date' ? 'date' : 'text'} placeholder=${label}
          .value=${texts.value[name] ?? ''} @input=${({ target }: Event) => enter((target as HTMLInputElement).value)}>
      </label>
      ${field.type === 'lookup' ? button() : nothing}
    </div>`;
}

function inputs(field: Field, place: number, texts: Signal<SearchTexts>) {
  const label = translate(field.text);
  if (!field.range) return input(field, `search${place}`, label, texts);
  // A range field "Job" at place 2 gets the inputs `searchFrom2` and `searchTo2`, labelled "Job
  // From" and "Job To".
  return ['From', 'To'].map((end) => input(field, `search${end}${place}`, `${label} ${translate(end)}`, texts));
}

// Offered by name; the app itself has no caller.
export const searchMenu = {
  /** Asks what to search for. Answers the conditions (none when nothing was entered), "all", or nothing for a cancel. */
  loadMenu<T extends TableName>(fields: readonly SearchField<T>[]): Promise<QueryCondition<T>[] | 'all' | undefined> {
    const texts = signal<SearchTexts>({});
    return modals.show<QueryCondition<T>[] | 'all'>((close) => ({
      title: 'Search Options',
      content: html`${fields.map((field, place) => inputs(field, place, texts))}`,
      buttons: [
        { text: 'Cancel', run: () => close() },
        { text: 'All', run: () => close('all') },
        { text: 'Search', run: () => close(conditionsOf(fields, texts.value)) },
      ],
    }));
  },
};
