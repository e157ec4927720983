import '#styles/shared/condition.css';
import { html, nothing, type TemplateResult } from 'lit';
import { button, type Command } from '#core/view/controls/commands';
import { textInput } from '#core/view/controls/inputs';
import { labelledValues } from '#core/view/controls/labelledValues';
import { getBufferList } from '#session/codes';
import { translate } from '#session/language/translation';
import type { ReferenceRow } from '#session/rows';
import { addPhrase, type ConditionDraft, toggleCode } from './draft';
import { selectPacker } from './packers';

const MAX_LABEL_LENGTH = 25;

const phraseOf = ({ cdesc, ccode }: ReferenceRow): string => (cdesc ? translate(cdesc) : ccode);

function pickListButtons(
  id: string,
  heading: string,
  pickListName: string,
  createCommand: (code: ReferenceRow) => Omit<Command, 'text'>,
) {
  const entries = getBufferList(pickListName);
  if (!entries.length) return nothing;
  const entryButton = (code: ReferenceRow) =>
    button({ text: phraseOf(code).slice(0, MAX_LABEL_LENGTH), allowsDoubleTap: true, ...createCommand(code) });
  return html`
    <h3>${translate(heading)}</h3>
    <div class="conditionChoices" id=${id}>${entries.map(entryButton)}</div>`;
}

export interface ConditionOptions {
  canSetPackMethods: boolean;
  canSetPacker: boolean;
  /** Is shown while the user enters the condition after the move. */
  originCondition?: string;
}

export function conditionView(
  draft: ConditionDraft,
  options: Partial<ConditionOptions> = {},
  storeDraft?: (text: string) => void,
): TemplateResult {
  const setText = (text: string) => {
    draft.text = text;
  };
  const phraseCommand = (code: ReferenceRow) => ({ run: () => setText(addPhrase(draft.text, phraseOf(code))) });
  const methodCommand = ({ ccode: packMethod }: ReferenceRow) => ({
    icon: draft.packMethods.includes(packMethod) ? 'ticked' : 'unticked',
    pressed: draft.packMethods.includes(packMethod),
    run() {
      draft.packMethods = toggleCode(draft.packMethods, packMethod);
    },
  });
  async function setPacker(): Promise<void> {
    draft.packer = (await selectPacker()) ?? draft.packer;
  }
  const packerButton = () => html`
    <h3>${translate('Packer')}</h3>
    ${button({ text: draft.packer || 'Please Select Packer . . .', icon: 'client', run: setPacker }, 'wide')}`;
  return html`
    ${options.originCondition ? labelledValues([['Condition Orig', options.originCondition]]) : nothing}
    <div class="conditionText">
      ${textInput({ id: 'txtInventoryCondition', label: 'Condition', lines: 2, value: draft.text, onChange: setText, saveDraft: storeDraft })}
      ${button({ text: 'Clear', icon: 'close', iconOnly: true, run: () => setText('') })}
    </div>
    <div class="conditionColumns">
      <div>
        ${pickListButtons('invConditionList', 'Condition', 'Inv Condition', phraseCommand)}
        ${options.canSetPackMethods ? pickListButtons('invPackMethodList', 'Pack Method', 'Pack Method', methodCommand) : nothing}
        ${options.canSetPacker ? packerButton() : nothing}
      </div>
      <div>${pickListButtons('invLocationList', 'Location', 'Inv Location', phraseCommand)}</div>
    </div>`;
}
