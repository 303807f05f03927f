import type { ReactNode } from 'react';

/** Stands round the thumbnails of one gallery. There is no gallery yet whose life it could tie to its own. */
export const GalleryInit = ({ children }: { galleryIdentifier: string; children: ReactNode }) => children;
