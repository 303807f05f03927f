import { loadPatiently } from '@platform/device/load_patiently';
import { type ComponentType, lazy } from 'react';

/** A part of a screen whose code loads when it is first drawn. Until then it suspends. */
export const lazyView = <Props>(load: () => Promise<ComponentType<Props>>) =>
  lazy(async () => ({ default: await loadPatiently(load) }));
