/*
 * Draws an open form as sections of fields, in which a heading can show or hide some of the
 * fields. `formView` groups the entries once and returns a function that draws the current state.
 * The toggles and the fields with errors live in its closure, so they last from one drawing to the
 * next, but not into another call of `formView`.
 */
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

const createGroup = (heading = '') => ({ heading, entries: [] as FormEntry[], isToggled: signal(false) });

type Group = ReturnType<typeof createGroup>;

/**
 * Only the last group is compared. The headings A, none, A, B give two groups, while A, B, A gives
 * three. Fields before the first heading form a group without one.
 */
function groupEntries(entries: readonly FormEntry[]): Group[] {
  const groups: Group[] = [];
  for (const entry of entries) {
    const { group: heading } = entry.field;
    const startsGroup = !groups.length || (heading && heading !== groups.at(-1)?.heading);
    if (startsGroup) groups.push(createGroup(heading));
    groups.at(-1)?.entries.push(entry);
  }
  return groups;
}

const isHidden = ({ field: { hidden } }: FormEntry): boolean => (typeof hidden === 'function' ? hidden() : !!hidden);

const isToggledByHeading = (entry: FormEntry): boolean =>
  !!entry.field.groupClass?.includes('hideable') && !isHidden(entry);

const isInitiallyHidden = ({ field }: FormEntry): boolean => !!field.groupClass?.includes('detailsHide');

/**
 * A `detailsHide` field starts hidden, as true differs from the initial false, and one tap shows
 * it. Other hideable fields start visible, and the same tap hides them. A field that `hidden`
 * hides isn't affected by taps.
 */
function isVisible(entry: FormEntry, { isToggled }: Group): boolean {
  if (isToggledByHeading(entry)) return isInitiallyHidden(entry) === isToggled.value;
  return !isInitiallyHidden(entry) && !isHidden(entry);
}

function groupHeading({ heading, entries, isToggled }: Group) {
  if (!heading) return nothing;
  if (!entries.some(isToggledByHeading)) return html`<h3>${translate(heading)}</h3>`;
  // If a group has both kinds, a tap swaps them, and `aria-expanded` follows the fields that were
  // hidden at first.
  const hasHiddenFields = entries.some((entry) => isToggledByHeading(entry) && isInitiallyHidden(entry));
  // The first tap either shows hidden fields or hides visible ones.
  const isExpanded = hasHiddenFields ? isToggled.value : !isToggled.value;
  const toggle = () => {
    isToggled.value = !isToggled.value;
  };
  return html`
    <h3><button type="button" aria-expanded=${isExpanded} @click=${toggle}>
      ${translate(heading)}${icon('down')}
    </button></h3>`;
}

export function formView(form: OpenForm, photos?: () => TemplateResult): () => TemplateResult {
  // Photo fields are dropped before grouping, so that they don't leave an empty group behind.
  const groups = groupEntries(form.entries.filter(({ field }) => photos || field.type !== 'photos'));
  const requiredColour = getSetting('ValidateField').value;
  const formStyle = { '--required': isColour(requiredColour) ? requiredColour : '#ffe3e3' };
  const fieldContent = (entry: FormEntry) =>
    entry.field.type === 'photos' ? photos?.() : (entry.field.content?.(form) ?? fieldView(form, entry));

  // A hidden field with an error becomes visible, and stays visible after the user has corrected the error.
  const entriesWithError = new Set<FormEntry>();
  const fieldArea = (entry: FormEntry, group: Group) => {
    if (entry.errorMessage.value && isToggledByHeading(entry)) entriesWithError.add(entry);
    if (!isVisible(entry, group) && !entriesWithError.has(entry)) return nothing;
    return html`<div class=${entry.field.validate?.req ? 'editorRequired' : nothing}>${fieldContent(entry)}</div>`;
  };
  // A group whose hideable fields are all hidden at the moment still gets its section, as its
  // heading is the only way to show them again.
  const groupSection = (group: Group) =>
    group.entries.some((entry) => isToggledByHeading(entry) || isVisible(entry, group))
      ? html`<section>${groupHeading(group)}${group.entries.map((entry) => fieldArea(entry, group))}</section>`
      : nothing;
  return () => html`<div class="editor" style=${styleMap(formStyle)}>${groups.map(groupSection)}</div>`;
}
