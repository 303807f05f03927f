import { EmmModule } from '@platform/device/emm_module';
import type { Block } from './Block';

export const lock: Block = {
  title: 'Lock',
  actions: {
    'Is secured': EmmModule.isDeviceSecured,
    Authenticate: () => EmmModule.authenticate({ reason: 'Secured by the test' }),
    'Authenticate blurred': () => EmmModule.authenticate({ reason: 'Secured by the test', blurOnAuthenticate: true }),
    'Remove blur': EmmModule.removeBlurEffect,
    'Blur when hidden': () => EmmModule.enableBlurScreen(true),
    'Never blur': () => EmmModule.enableBlurScreen(false),
  },
};
