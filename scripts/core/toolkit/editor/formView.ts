import '#styles/kit/editor.css';
import { signal } from '@preact/signals-core';
import { html, nothing, type TemplateResult } from 'lit';
import { styleMap } from 'lit/directives/style-map.js';
import { icon } from '#core/view/controls/icons';
import { isColour } from '#core/view/shell/shellStyle';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';
import { fieldView } from './fieldView';
import type { FormEntry, OpenForm } from './openForm';

const newBlock = (heading = '') => ({ heading, entries: [] as FormEntry[], isUnfolded: signal(false) });

type Block = ReturnType<typeof newBlock>;

function blocksOf(entries: readonly FormEntry[]): Block[] {
  const blocks: Block[] = [];
  for (const entry of entries) {
    const { group } = entry.field;
    if (!blocks.length || (group && group !== blocks.at(-1)?.heading)) blocks.push(newBlock(group));
    blocks.at(-1)?.entries.push(entry);
  }
  return blocks;
}

const isHidden = ({ field: { hidden } }: FormEntry): boolean => (typeof hidden === 'function' ? hidden() : !!hidden);
const folds = (entry: FormEntry): boolean => !!entry.field.groupClass?.includes('hideable') && !isHidden(entry);

function isShown(entry: FormEntry, { isUnfolded }: Block): boolean {
  const startsHidden = !!entry.field.groupClass?.includes('detailsHide');
  return folds(entry) ? startsHidden === isUnfolded.value : !startsHidden && !isHidden(entry);
}

function heading({ heading, entries, isUnfolded }: Block) {
  if (!heading) return nothing;
  if (!entries.some(folds)) return html`<h3>${translate(heading)}</h3>`;
  const startsFolded = entries.some((entry) => folds(entry) && entry.field.groupClass?.includes('detailsHide'));
  const fold = () => {
    isUnfolded.value = !isUnfolded.value;
  };
  return html`
    <h3><button type="button" aria-expanded=${startsFolded === isUnfolded.value} @click=${fold}>
      ${translate(heading)}${icon('down')}
    </button></h3>`;
}

/** Answers what draws the form; which groups are unfolded lasts as long as it does. */
export function formView(form: OpenForm, photos?: () => TemplateResult): () => TemplateResult {
  const blocks = blocksOf(form.entries.filter(({ field }) => photos || field.type !== 'photos'));
  const colour = getSetting('ValidateField').value;
  const look = { '--required': isColour(colour) ? colour : '#ffe3e3' };
  const inside = (entry: FormEntry) =>
    entry.field.type === 'photos' ? photos?.() : (entry.field.content?.(form) ?? fieldView(form, entry));

  /** A folded field that is wrong comes out, and stays while it is being put right. */
  const wereWrong = new Set<FormEntry>();
  const area = (entry: FormEntry, block: Block) => {
    if (entry.errorMessage.value && folds(entry)) wereWrong.add(entry);
    if (!isShown(entry, block) && !wereWrong.has(entry)) return nothing;
    return html`<div class=${entry.field.validate?.req ? 'editorRequired' : nothing}>${inside(entry)}</div>`;
  };
  const section = (block: Block) =>
    block.entries.some((entry) => folds(entry) || isShown(entry, block))
      ? html`<section>${heading(block)}${block.entries.map((entry) => area(entry, block))}</section>`
      : nothing;
  return () => html`<div class="editor" style=${styleMap(look)}>${blocks.map(section)}</div>`;
}
