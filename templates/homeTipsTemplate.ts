/*
 * Renders a code as a tip row, with the translated description as its title. The comment passes
 * through three steps: conversion to HTML, translation of that HTML, and richText for display.
 */
import { html, type TemplateResult } from 'lit';
import { helper } from '../scripts/core/session/helper';
import { translate } from '../scripts/core/session/translation';
import { icon } from '../scripts/core/view/icons';
import { richText } from '../scripts/core/view/richText';
import type { Code } from '../scripts/database/rows';

export const row = ({ cdesc, ccomments }: Code): TemplateResult => html`
  <div>
    <b>${translate(cdesc)}</b>
    <div class="homeText">${richText(translate(helper.toHtml(ccomments)))}</div>
  </div>
  ${icon('next')}`;
