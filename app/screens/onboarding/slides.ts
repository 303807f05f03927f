import { CallsSvg } from '@/components/illustrations/CallsSvg';
import { ChatSvg } from '@/components/illustrations/ChatSvg';
import { IntegrationsSvg } from '@/components/illustrations/IntegrationsSvg';
import { TeamCommunicationSvg } from '@/components/illustrations/TeamCommunicationSvg';
import { t } from '@/i18n/messages';

export const SLIDES = [
  {
    Picture: ChatSvg,
    title: { id: t('onboarding.welcome'), defaultMessage: 'Welcome' },
    description: {
      id: t('onboaring.welcome_description'),
      defaultMessage:
        'Tavelune is an open source platform for developer collaboration. Secure, flexible, and integrated with your tools.',
    },
  },
  {
    Picture: TeamCommunicationSvg,
    title: { id: t('onboarding.realtime_collaboration'), defaultMessage: 'Collaborate in real‑time' },
    description: {
      id: t('onboarding.realtime_collaboration_description'),
      defaultMessage:
        'Persistent channels, direct messaging, and file sharing works seamlessly so you can stay connected, wherever you are.',
    },
  },
  {
    Picture: CallsSvg,
    title: { id: t('onboarding.calls'), defaultMessage: 'Start secure audio calls instantly' },
    description: {
      id: t('onboarding.calls_description'),
      defaultMessage:
        'When typing isn’t fast enough, switch from channel-based chat to secure audio calls with a single tap.',
    },
  },
  {
    Picture: IntegrationsSvg,
    title: { id: t('onboarding.integrations'), defaultMessage: 'Integrate with tools you love' },
    description: {
      id: t('onboarding.integrations_description'),
      defaultMessage:
        'Go beyond chat with tightly-integrated product solutions matched to common development processes.',
    },
  },
];
