import { effect, signal, untracked } from '@preact/signals-core';
import { type ElementPart, html, noChange } from 'lit';
import { AsyncDirective, directive } from 'lit/async-directive.js';
import { fileTableVersion } from '#database/files/fileChanges';
import { file } from '#records/files/file';

/** Gives an `<img>` the content of a file while it is in sight, anew after every change: 500 photos fit in no phone. */
class Content extends AsyncDirective {
  readonly #id = signal(0);
  #image?: HTMLImageElement;
  #stop?: () => void;

  render(_tableID: number) {
    return noChange;
  }

  override update({ element }: ElementPart, [tableID]: [number]) {
    this.#image = element as HTMLImageElement;
    if (this.#id.peek() !== tableID) this.#image.removeAttribute('src');
    untracked(() => {
      this.#id.value = tableID;
    });
    if (!this.#stop && this.isConnected) this.reconnected();
    return noChange;
  }

  override reconnected(): void {
    const inSight = signal(false);
    const watcher = new IntersectionObserver((seen) => {
      inSight.value = !!seen.at(-1)?.isIntersecting;
    });
    watcher.observe(this.#image!);
    const stop = effect(() => {
      if (!inSight.value) return this.#image?.removeAttribute('src');
      fileTableVersion.value;
      this.#load(this.#id.value, () => inSight.peek()).catch(file.err);
    });
    this.#stop = () => {
      watcher.disconnect();
      stop();
    };
  }

  override disconnected(): void {
    this.#stop?.();
    this.#stop = undefined;
  }

  async #load(tableID: number, isWanted: () => boolean): Promise<void> {
    const [row] = await file.getByTid(tableID, { fields: ['fiencoding', 'fidata'] });
    const url = row && file.getUrl(row);
    if (url && isWanted() && tableID === this.#id.peek() && this.#image!.src !== url) this.#image!.src = url;
  }
}

const content = directive(Content);

/** A stored picture for the screen, as large as the box around it. For paper use `file.getUrl`: nothing is in sight there. */
export const picture = ({ tableID, fidesc }: { tableID: number; fidesc?: string }) =>
  html`<img class="storedPicture" alt=${fidesc ?? ''} draggable="false" ${content(tableID)} />`;
