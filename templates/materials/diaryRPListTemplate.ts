/*
 * Lists diary actions together with their jobs, for choosing one or more of them. The icon follows
 * from the kind of action, and the completion code decides both the look of the row and the state
 * written on it. Whether the date is shown and which pairs are chosen is up to the caller.
 */
import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { Template } from '#core/view/lists/listRow';
import type { Diary } from '#database/rows';
import type { DiaryPair } from '#records/diary/diary';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { dashed } from '#values/text/strings';

/**
 * The first match wins, so the order matters: "Container Delivery" gets "drafts" because /Cont/ is
 * tried before /Delivery/. The patterns are case-sensitive, which keeps "Unpack" from matching
 * /Pack/ and lets it reach the last entry.
 */
const icons = [
  [/Survey|Inspection/, 'diary'],
  [/Carton|Pack/, 'packing'],
  [/Travel/, 'highway'],
  [/Cont/, 'drafts'],
  [/Uplift|Load/, 'received'],
  [/Delivery|Unpack/, 'sent'],
] as const;

/**
 * `ddtype` is only consulted if `ddkeyaction` is empty. A kind that matches no pattern gets the
 * diary icon.
 */
const iconOf = ({ ddkeyaction, ddtype }: Diary): string =>
  icons.find(([kind]) => kind.test(ddkeyaction || ddtype))?.[1] ?? 'diary';

/**
 * Any code other than these two has no state, so its row gets neither a special look nor a state
 * text.
 */
const states: Partial<Record<string, { text: string; drawing: string; look: string }>> = {
  Y: { text: 'Completed', drawing: 'finished', look: 'locked' },
  S: { text: 'Started', drawing: 'started', look: 'done' },
};

const when = ({ dddateiso, ddtime }: Diary): string => dashed(dates.display(dddateiso), measures.clock(ddtime));

/** Diary actions with their jobs. Those of one day need no date. */
export const diaryRPListTemplate = (
  showsDate: boolean,
  isChosen: (pair: DiaryPair) => boolean,
): Template<DiaryPair> => ({
  look: ({ diary }) => states[diary.ddcompleted]?.look ?? '',
  row(pair) {
    const { diary, removal } = pair;
    const state = states[diary.ddcompleted];
    return html`
      ${icon(iconOf(diary))}
      <div>
        <b>${translate(diary.dddesc)}</b>
        ${removal.rnumber ? html`<span class="sub">${diary.rpidnumber} - ${removal.rlast}</span>` : nothing}
        ${showsDate ? html`<span class="sub">${when(diary)}</span>` : nothing}
      </div>
      ${state ? html`<span class="state">${icon(state.drawing)}${translate(state.text)}</span>` : nothing}
      ${isChosen(pair) ? icon('check') : nothing}`;
  },
});
