import { useEffect } from 'react';

/** The pictures of links that couldn't be loaded. A card that is scrolled back into view keeps no room for them. */
export const missingPictures = new Set<string>();

/** Lets the pictures be asked for again once the list that calls this is opened anew. */
export const useAnotherTryWhenOpened = () => useEffect(() => () => missingPictures.clear(), []);
