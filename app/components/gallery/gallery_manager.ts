import type { RefObject } from 'react';

interface Thumbnail {
  index: number;
  ref: RefObject<HTMLElement | null>;
}

/** The thumbnails that open together. The gallery grows out of one of them and shrinks back onto one. */
export class Gallery {
  readonly #thumbnails = new Set<Thumbnail>();

  /** Gives the call that takes it out again. */
  registerItem(index: number, ref: Thumbnail['ref']): () => void {
    const thumbnail = { index, ref };
    this.#thumbnails.add(thumbnail);
    return () => void this.#thumbnails.delete(thumbnail);
  }

  /** The element of the first thumbnail of this index that is still drawn. */
  resolveItem(index: number): HTMLElement | undefined {
    for (const thumbnail of this.#thumbnails) {
      if (thumbnail.index === index && thumbnail.ref.current?.isConnected) return thumbnail.ref.current;
    }
    return undefined;
  }
}

const galleries = new Map<string, Gallery>();

export const GalleryManager = {
  /** An identifier that isn't known gets a gallery. */
  get(identifier: string): Gallery {
    const gallery = galleries.get(identifier) ?? new Gallery();
    galleries.set(identifier, gallery);
    return gallery;
  },
  remove(identifier: string): void {
    galleries.delete(identifier);
  },
};
