import { effect, signal, untracked } from '@preact/signals-core';
import { type ElementPart, html, noChange } from 'lit';
import { AsyncDirective, directive } from 'lit/async-directive.js';
import { fileTableVersion } from '#database/files/fileChanges';
import { file } from '#records/files/file';

/**
 * A lit directive that shows a picture of the database in an `<img>`. The picture is only in memory while the element
 * is visible, because a phone can't hold 500 photos at once. When files change, the picture is loaded again.
 */
class PictureContent extends AsyncDirective {
  readonly #fileId = signal(0);
  #image?: HTMLImageElement;
  #stopWatching?: () => void;

  // Only declares the parameter of the directive. In a browser, lit calls `update` instead.
  render(_tableID: number) {
    return noChange;
  }

  override update({ element }: ElementPart, [tableID]: [number]) {
    this.#image = element as HTMLImageElement;
    if (this.#fileId.peek() !== tableID) this.#image.removeAttribute('src');
    untracked(() => {
      this.#fileId.value = tableID;
    });
    if (!this.#stopWatching && this.isConnected) this.reconnected();
    return noChange;
  }

  /** lit also calls this when the element returns to the page. */
  override reconnected(): void {
    const isVisible = signal(false);
    const observer = new IntersectionObserver((entries) => {
      isVisible.value = !!entries.at(-1)?.isIntersecting;
    });
    observer.observe(this.#image!);
    const stopEffect = effect(() => {
      if (!isVisible.value) return this.#image?.removeAttribute('src');
      // Reading the version makes the effect run again when files change.
      fileTableVersion.value;
      this.#load(this.#fileId.value, () => isVisible.peek()).catch(file.err);
    });
    this.#stopWatching = () => {
      observer.disconnect();
      stopEffect();
    };
  }

  override disconnected(): void {
    this.#stopWatching?.();
    this.#stopWatching = undefined;
  }

  async #load(tableID: number, isStillVisible: () => boolean): Promise<void> {
    const [row] = await file.getByTid(tableID, { fields: ['fiencoding', 'fidata'] });
    const url = row && file.getUrl(row);
    const isCurrent = isStillVisible() && tableID === this.#fileId.peek();
    if (url && isCurrent && this.#image!.src !== url) this.#image!.src = url;
  }
}

const pictureContent = directive(PictureContent);

/** Fills the element around it. PDFs need `file.getUrl` instead, because nothing is visible while a PDF is created. */
export const picture = ({ tableID, fidesc }: { tableID: number; fidesc?: string }) =>
  html`<img class="storedPicture" alt=${fidesc ?? ''} draggable="false" ${pictureContent(tableID)} />`;
