import type { TemplateResult } from 'lit';
import { loadCustom } from '../controls/customLayout';
import { message } from '../layers/message';
import { type FileTable, filesByName } from '../pages/fileTable';
import type { DataSource } from './dataSource';
import { bindList, type ListBinding, type RowEvent } from './list';
import type { Template } from './listRows';
import { selection } from './listSelection';
import { loadMenu } from './menuList';

/** One list of a screen: what it shows, how, and what a tap does. */
export interface TemplateOptions<T extends object> {
  /** The name given to `list` in the page's markup. */
  listId: string;
  /** File in templates/ without its ending; the list's name when there is none. "Template" is added where it lacks. */
  templateId?: string;
  dataSource: DataSource<T>;
  /** Takes the tap on a row; without one, the row is marked. */
  clickBinding?(event: RowEvent<NoInfer<T>>): unknown;
  /** Gives the list a search box; `lists.setList` says what it looks through. */
  searchable?: boolean;
  /** Keeps a group's header in sight as long as its rows are. */
  fixedHeaders?: boolean;
  /** Reads the rows anew when the list is pulled down from its top. */
  pullFunc?(): unknown;
  /** Runs after each drawing, when all rows are complete. */
  dataBound?(): unknown;
}

let files = new Map<string, () => Promise<Template>>();
const loaded = new Map<string, Template>();

const idOf = ({ templateId, listId }: { templateId?: string; listId?: string }): string => {
  const id = templateId || listId || '';
  return id.endsWith('Template') ? id : `${id}Template`;
};

/** Gives nothing when the template can't be had: its list then stays empty. */
async function load(id: string): Promise<Template | undefined> {
  try {
    const template = loaded.get(id) ?? (await files.get(id)?.());
    if (!template) throw new Error(`No template is called "${id}"`);
    loaded.set(id, template);
    return template;
  } catch (error) {
    void message.alert('Error Loading Templates:\n%1', { title: 'Template Error', params: String(error) });
    return undefined;
  }
}

async function bind<T extends object>(options: TemplateOptions<T>, look: string): Promise<boolean> {
  const template = await load(idOf(options));
  if (!template) return false;
  bindList(options.listId, {
    source: options.dataSource as unknown as DataSource<object>,
    template,
    click: (options.clickBinding ?? selection.searchListSelect) as ListBinding['click'],
    searchable: options.searchable ?? false,
    look,
    pullFunc: options.pullFunc,
    dataBound: options.dataBound,
  });
  return true;
}

/** Each entry's rows keep their own type, from its data source to its tap. */
type Lists<T extends object[]> = { [K in keyof T]: TemplateOptions<T[K]> };

/** Ties lists to their rows and to the files in templates/ that draw them. */
export const templates = {
  /** Takes the files in templates/. */
  start(table: FileTable): void {
    files = filesByName(table);
  },

  loadTemplates: <T extends object[]>(lists: Lists<T>): Promise<boolean[]> =>
    Promise.all(lists.map((options) => bind(options, options.fixedHeaders ? 'fixedHeaders' : ''))),

  /** The same for views that show one row at a time, the others to its sides. */
  loadScrollTemplates: <T extends object[]>(lists: Lists<T>): Promise<boolean[]> =>
    Promise.all(lists.map((options) => bind(options, 'scrollView'))),

  /** Fetches templates that no list shows, for `getTemplateHtml`. */
  async loadIsolated(list: { templateId: string }[] = []): Promise<true> {
    await Promise.all(list.map((options) => load(idOf(options))));
    return true;
  },

  /** The drawing function of a template that has been loaded; false when it hasn't. */
  getTemplateHtml: (options: { templateId: string }): ((data: object) => TemplateResult) | false =>
    loaded.get(idOf(options))?.row ?? false,

  loadMenu,
  loadCustom,
};
