import { EmmModule } from '@platform/device/emm_module';
import type { Block } from './Block';

export const managed: Block = {
  title: 'Managed configuration',
  actions: {
    Read: EmmModule.getManagedConfig,
    'Hear changes': (_, tell) => void EmmModule.addListener(tell),
  },
};
