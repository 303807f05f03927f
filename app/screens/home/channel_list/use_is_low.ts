import { LOW_WINDOW } from '@/constants/view';
import { useTextScale, useWindowDimensions } from '@/hooks/device';

/** How much higher the window has to be when texts are twice as large, so that half of it is left for the channels. */
const MORE_FOR_LARGE_TEXTS = 300;

/** Whether what stands above the channels would leave them too little room. */
export const useIsLow = (): boolean =>
  useWindowDimensions().height < LOW_WINDOW + (useTextScale() - 1) * MORE_FOR_LARGE_TEXTS;
