import { effect } from '@preact/signals-core';
import { render, type TemplateResult } from 'lit';
import { followRow } from './listRows';

export interface RowExpansion<T extends object> {
  /** The area's class in the row's template, where it starts with `detailsHide` beside it. */
  classname: string;
  /** What it shows, such as a `buttonGroup`: drawn again when the list is reloaded, so that it acts on the row as it is now. */
  txt(row: T): TemplateResult;
}

const drawings = new WeakMap<Element, () => void>();

const areasOf = (item: Element, classname: string) => item.querySelectorAll<HTMLElement>(`.${CSS.escape(classname)}`);

/** What opens inside a tapped list row; part of `lists`. */
export const expansion = {
  expandSelection<T extends object>(element: Element, { classname, txt }: RowExpansion<T>): void {
    const item = element.closest('.row');
    if (!item) return;
    const row = followRow(item);
    for (const area of areasOf(item, classname)) {
      drawings.get(area)?.();
      drawings.set(
        area,
        effect(() => void render(txt(row.value as T), area)),
      );
      area.classList.remove('detailsHide');
    }
  },

  collapseSelection(classname: string, element?: Element): void {
    const item = element?.closest('.row');
    for (const area of item ? areasOf(item, classname) : []) {
      drawings.get(area)?.();
      area.classList.add('detailsHide');
    }
  },
};
