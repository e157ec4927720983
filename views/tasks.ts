/*
 * Shows the tasks of the diary as a list below the form's commands, and opens the one that is
 * tapped.
 */
import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { tasksForm } from '#forms/diary/tasks/tasksForm';
import { emptyDiaryText } from '#templates/diary/entryParts';
import * as template from '#templates/diary/tasksListTemplate';

/**
 * `open` is passed on without its form, so it must work without `this`.
 */
const { tasks, commands, open } = tasksForm;

export default page(
  tasksForm,
  { title: 'Tasks', forceTitle: true },
  () => html`
    ${toolbar(commands)}
    ${list('tasksList', { rows: tasks, template, onTap: open, emptyText: emptyDiaryText })}`,
);
