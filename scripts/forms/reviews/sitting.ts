import { computed, signal } from '@preact/signals-core';
import { navigate } from '#core/navigation/navigate';
import { testComplete } from '#core/review/completion';
import { isText, type Question } from '#core/review/question';
import type { Review } from '#core/review/review';
import { wantsAttention } from '#core/review/unanswered';
import type { QuestionHost } from '#core/review/view/host';
import { awaitsSignature, mayFinish } from '#core/review/view/signedBefore';
import { message } from '#core/view/layers/message';
import { addQuery } from '#core/view/pages/address';
import type { Visit } from '#core/view/pages/visit';
import { diary } from '#records/diary/diary';
import { getSetting, isYes } from '#session/codes';
import { current } from '#session/current';
import { withoutBareHeadings } from './listing';
import { faded, OneByOne } from './oneByOne';
import { ReviewReport } from './reviewReport';

export const modes = ['Show All Questions', 'Show Unanswered Questions Only', 'Show One by One'] as const;
export type Mode = (typeof modes)[number];
const [ALL, UNANSWERED, ONE_BY_ONE] = modes;

/** "locked" is read-only until "Edit" is pressed, "answered" for good. */
type View = 'editable' | 'locked' | 'answered' | 'complete';

function usualMode(): Mode {
  const { value } = getSetting('ReviewDefaultIncomplete');
  return value === 'Unanswered' || value === 'Yes' ? UNANSWERED : value === 'One By One' ? ONE_BY_ONE : ALL;
}

const isOpen = (question: Question): boolean => !isText(question) && wantsAttention(question.row.value);

/** A finished visit leaves the day's list: what is left to do there is said while it can still be done. */
async function closeDiaryEntry(entry: typeof current.diary): Promise<void> {
  if (!entry.ddid) return;
  const about = entry.ddcompleted === 'Y' ? '' : await navigate.openTasks('Jobs');
  const asked = { title: 'Tasks Left', about, buttons: ['Finish Visit', 'Not Yet'] };
  if (about && !(await message.agrees('Do you want to finish this visit all the same?', asked))) return;
  const closed = { ddcompleted: 'Y', ddcompletedby: current.user.ccode };
  await diary.save({ tableID: entry.tableID, ...closed });
  if (current.diary === entry) current.diary = { ...entry, ...closed };
}

/** One review during one visit of its screen: what of it shows, and how it comes to its end. */
export class Sitting {
  readonly view = signal<View>('editable');
  readonly mode = signal<Mode>(ALL);
  readonly review: Review;
  readonly host: QuestionHost;
  readonly report: ReviewReport;
  readonly oneByOne: OneByOne;
  /** Nothing is left that asks for the user's attention. */
  readonly isThrough = computed(() => !this.review.questions.value.some(isOpen));
  /** It may be handed in: what is still open may stay blank. */
  readonly isFinished = computed(() => this.review.questions.value.length > 0 && this.review.isComplete);
  /** The user may say that he is through. */
  readonly isAnswered = computed(() => this.review.questions.value.length > 0 && this.review.isAnswered);
  readonly #visit: Visit;
  readonly #title: string;
  readonly #leaving = signal<ReadonlySet<number>>(new Set());
  readonly #gone = signal<ReadonlySet<number>>(new Set());

  constructor(review: Review, visit: Visit, title: string) {
    this.review = review;
    this.#visit = visit;
    this.#title = title;
    this.report = new ReviewReport(review, title);
    this.host = {
      review,
      readOnly: () => this.view.value !== 'editable',
      finalSave: (question) => this.mode.value === UNANSWERED && this.#fade(question),
      handIn: (toSync) => this.#handIn(toSync),
      submitFeedback: () => this.report.submitFeedback(),
    };
    this.oneByOne = new OneByOne(this.host);
  }

  /** A review that was answered before is shown to be read; it is not completed a second time. */
  async begin(readOnly: boolean): Promise<void> {
    const mode = usualMode();
    // However it was opened: what it completes is the visit at work.
    if (this.review.isOfOtherVisit) this.view.value = 'answered';
    else if (!this.review.rows.length) return this.complete();
    else if (readOnly) this.view.value = 'locked';
    else if (mode === UNANSWERED && this.isThrough.value)
      this.view.value = isYes('AllowReviewEditing') ? 'locked' : 'answered';
    else await this.select(mode);
  }

  listed(): readonly Question[] {
    const questions = this.review.questions.value;
    if (this.oneByOne.isOpen.value) return [];
    if (this.mode.value !== UNANSWERED) return questions;
    return withoutBareHeadings(questions.filter((question) => !this.#gone.value.has(question.id) || isOpen(question)));
  }

  isLeaving = ({ id }: Question): boolean => this.#leaving.value.has(id);

  async select(mode: Mode): Promise<void> {
    await this.#visit.keep(this.review.settled());
    const answered = this.review.questions.value.filter((question) => !isText(question) && !isOpen(question));
    this.#gone.value = new Set(answered.map(({ id }) => id));
    this.mode.value = mode === ONE_BY_ONE ? ALL : mode;
    if (mode === ALL) this.oneByOne.position.value = 0;
    if (mode === ONE_BY_ONE) void this.oneByOne.edit(this.#title);
    await this.review.settled();
    if (mode === UNANSWERED && this.isThrough.value) await this.finish();
  }

  /** Completes the review if its stored answers allow it, and its signature. Leads to the comments that are missing. */
  async finish(): Promise<void> {
    await this.review.settled();
    if (this.isAnswered.value && !this.isFinished.value) {
      message.popup('Please add a comment', 'long');
      if (this.mode.value !== UNANSWERED) await this.select(UNANSWERED);
      return;
    }
    if (this.isFinished.value && (await mayFinish(this.review))) await this.complete();
  }

  async complete(): Promise<void> {
    if (this.view.value === 'complete') return;
    // Who has gone on meanwhile has another task pending, and perhaps another job.
    if (this.#visit.isOver) return;
    this.view.value = 'complete';
    const entry = current.diary;
    void this.report.printAll();
    await testComplete(this.review);
    if (this.review.of.type.includes('JobFinish')) await closeDiaryEntry(entry);
  }

  /** Only the user can say whether an earlier signature will do: going on doesn't complete the review. */
  get isHeld(): boolean {
    return this.view.value !== 'complete' && awaitsSignature(this.review);
  }

  /** The user has given its last answer, or changed one, and it was not completed since: going on does that. */
  get isDue(): boolean {
    return this.view.value === 'editable' && this.review.isTouched && this.isFinished.value && !this.isHeld;
  }

  /** The user goes on to something else. */
  async leave(): Promise<void> {
    if (this.isDue) return this.complete();
    if (this.isHeld && this.isFinished.value && this.review.isTouched)
      message.popup('Not finished: it has to be signed again.', 'long');
    if (this.isAnswered.value && !this.isFinished.value && this.review.isTouched)
      message.popup('Not finished: an answer needs a comment.', 'long');
    await testComplete(this.review, this.isHeld);
  }

  async #fade(question: Question): Promise<void> {
    if (isOpen(question)) return;
    this.#leaving.value = new Set(this.#leaving.value).add(question.id);
    await faded();
    this.#leaving.value = new Set([...this.#leaving.value].filter((id) => id !== question.id));
    if (!isOpen(question)) this.#gone.value = new Set(this.#gone.value).add(question.id);
    if (this.listed().every(isText)) await this.finish();
  }

  async #handIn(toSync: boolean): Promise<void> {
    this.oneByOne.close();
    if (!(await mayFinish(this.review))) return;
    await this.complete();
    if (!toSync) return;
    await this.#visit.keep(this.report.printed());
    await navigate.toPage(addQuery('sync.html', { job: this.review.isJob ? this.review.of.key : undefined }));
  }
}
