import '#styles/shared/condition.css';
import { html, nothing, type TemplateResult } from 'lit';
import { button, type Command } from '#core/view/controls/commands';
import { textInput } from '#core/view/controls/inputs';
import { labelledValues } from '#core/view/controls/labelledValues';
import { getBufferList } from '#session/codes';
import { translate } from '#session/language/translation';
import type { CodeRow } from '#session/rows';
import { addPhrase, type ConditionDraft, toggleCode } from './draft';
import { selectPacker } from './packers';

const LONGEST = 25;

const phraseOf = ({ cdesc, ccode }: CodeRow): string => (cdesc ? translate(cdesc) : ccode);

function choices(id: string, heading: string, kind: string, commandOf: (code: CodeRow) => Omit<Command, 'text'>) {
  const codes = getBufferList(kind);
  if (!codes.length) return nothing;
  const choice = (code: CodeRow) =>
    button({ text: phraseOf(code).slice(0, LONGEST), allowsDoubleTap: true, ...commandOf(code) });
  return html`
    <h3>${translate(heading)}</h3>
    <div class="conditionChoices" id=${id}>${codes.map(choice)}</div>`;
}

/** What can be chosen besides the text, where it is stored. */
export interface ConditionOptions {
  methods: boolean;
  packer: boolean;
  /** The state at the origin, where that at the destination is asked for. */
  originCondition?: string;
}

/** The text stays in sight while the words for it scroll; `keep` hears also what is still being typed. */
export function conditionView(
  draft: ConditionDraft,
  offers: Partial<ConditionOptions> = {},
  keep?: (text: string) => void,
): TemplateResult {
  const write = (text: string) => {
    draft.text = text;
  };
  const phrase = (code: CodeRow) => ({ run: () => write(addPhrase(draft.text, phraseOf(code))) });
  const method = ({ ccode }: CodeRow) => ({
    icon: draft.methods.includes(ccode) ? 'ticked' : 'unticked',
    pressed: draft.methods.includes(ccode),
    run() {
      draft.methods = toggleCode(draft.methods, ccode);
    },
  });
  async function setPacker(): Promise<void> {
    draft.packer = (await selectPacker()) ?? draft.packer;
  }
  const packer = () => html`
    <h3>${translate('Packer')}</h3>
    ${button({ text: draft.packer || 'Please Select Packer . . .', icon: 'client', run: setPacker }, 'wide')}`;
  return html`
    ${offers.originCondition ? labelledValues([['Condition Orig', offers.originCondition]]) : nothing}
    <div class="conditionText">
      ${textInput({ id: 'txtInventoryCondition', label: 'Condition', lines: 2, value: draft.text, onChange: write, saveDraft: keep })}
      ${button({ text: 'Clear', icon: 'close', iconOnly: true, run: () => write('') })}
    </div>
    <div class="conditionColumns">
      <div>
        ${choices('invConditionList', 'Condition', 'Inv Condition', phrase)}
        ${offers.methods ? choices('invPackMethodList', 'Pack Method', 'Pack Method', method) : nothing}
        ${offers.packer ? packer() : nothing}
      </div>
      <div>${choices('invLocationList', 'Location', 'Inv Location', phrase)}</div>
    </div>`;
}
