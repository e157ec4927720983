import { effect } from '@preact/signals-core';
import { render, type TemplateResult } from 'lit';

export interface RowExpansion {
  /** The area's class in the row's template, where it starts with `detailsHide` beside it. */
  classname: string;
  /** What it shows, such as a `buttonGroup`. */
  txt(): TemplateResult;
}

const drawings = new WeakMap<Element, () => void>();

const areasOf = (element: Element, classname: string) =>
  element.closest('.row')?.querySelectorAll<HTMLElement>(`.${CSS.escape(classname)}`) ?? [];

/** What opens inside a tapped list row; part of `lists`. */
export const expansion = {
  expandSelection(element: Element, { classname, txt }: RowExpansion): void {
    for (const area of areasOf(element, classname)) {
      drawings.get(area)?.();
      drawings.set(
        area,
        effect(() => void render(txt(), area)),
      );
      area.classList.remove('detailsHide');
    }
  },

  collapseSelection(classname: string, element?: Element): void {
    for (const area of element ? areasOf(element, classname) : []) {
      drawings.get(area)?.();
      area.classList.add('detailsHide');
    }
  },
};
