import type { RefObject } from 'react';

interface Thumbnail {
  index: number;
  ref: RefObject<HTMLElement | null>;
}

/** The thumbnails that open the same gallery. When it opens and closes, it is animated from and to one of them. */
export class Gallery {
  readonly #thumbnails = new Set<Thumbnail>();

  /** Adds a thumbnail, and returns the function that removes it. */
  registerItem(index: number, ref: Thumbnail['ref']): () => void {
    const thumbnail = { index, ref };
    this.#thumbnails.add(thumbnail);
    return () => void this.#thumbnails.delete(thumbnail);
  }

  /** Returns the element of the thumbnail with this index, if it is on screen. */
  resolveItem(index: number): HTMLElement | undefined {
    for (const thumbnail of this.#thumbnails) {
      if (thumbnail.index === index && thumbnail.ref.current?.isConnected) return thumbnail.ref.current;
    }
    return undefined;
  }
}

const galleries = new Map<string, Gallery>();

export const GalleryManager = {
  /** Returns the gallery with this identifier. Creates it if there is none. */
  get(identifier: string): Gallery {
    const gallery = galleries.get(identifier) ?? new Gallery();
    galleries.set(identifier, gallery);
    return gallery;
  },
  remove(identifier: string): void {
    galleries.delete(identifier);
  },
};
