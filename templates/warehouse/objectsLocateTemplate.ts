import { html } from 'lit';
import { button } from '#core/view/controls/commands';
import { locateObjectForm, type ScannedObject } from '#forms/warehouse/locate/locateObjectForm';
import { translate } from '#session/language/translation';

export const row = ({ objectnumber, objectstatus }: ScannedObject) =>
  html`<div><b>${objectnumber}${translate(objectstatus)}</b></div>`;

export const actions = (object: ScannedObject) =>
  button({ text: 'Remove', icon: 'minus', iconOnly: true, run: () => locateObjectForm.remove(object) });

export const look = ({ objectstatus }: ScannedObject): string => (objectstatus ? 'done' : '');
