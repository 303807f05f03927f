/** Every facility of the platform, to be tried by people and by journeys. Each has a module in `platform/`. */
import { installServiceWorker } from '@platform/device/app_updates';
import { NavigationRoot } from '@platform/navigation/NavigationRoot';
import { AlertHost } from '@platform/react_native/AlertHost';
import { createRoot } from 'react-dom/client';
import { alerts } from './platform/alerts';
import { BlockView } from './platform/Block';
import { credentials } from './platform/credentials';
import { files } from './platform/files';
import { lock } from './platform/lock';
import { managed } from './platform/managed';
import { notifications } from './platform/notifications';
import { requests } from './platform/requests';
import { screens } from './platform/screens';
import { sharing } from './platform/sharing';
import { signIn } from './platform/sign_in';
import { websocket } from './platform/websocket';

const blocks = [
  alerts,
  credentials,
  files,
  lock,
  managed,
  notifications,
  requests,
  screens,
  sharing,
  signIn,
  websocket,
];

const root = document.getElementById('root');
if (root)
  createRoot(root).render(
    <>
      {blocks.map((block) => (
        <BlockView key={block.title} block={block} />
      ))}
      <div style={{ height: 600, position: 'relative' }}>
        <NavigationRoot />
      </div>
      <AlertHost />
    </>,
  );
void installServiceWorker(() => {});
