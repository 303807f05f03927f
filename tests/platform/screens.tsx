import { Navigation } from '@platform/navigation/navigation';
import { registerComponent } from '@platform/navigation/screen_registry';
import { Text } from 'react-native';
import type { Block } from './Block';

function Example({ componentId }: { componentId: string }) {
  return <Text style={{ padding: 16 }}>{`This is ${componentId}`}</Text>;
}

registerComponent('Example', () => Example);

let opened = 0;
const next = (modalPresentationStyle?: 'formSheet') => {
  const id = `screen ${++opened}`;
  return {
    name: 'Example',
    id,
    options: { backgroundColor: '#fff', modalPresentationStyle, topBar: { title: { text: id } } },
  };
};

/** Drawn in the frame at the page's end. */
export const screens: Block = {
  title: 'Screens',
  actions: {
    'Set root': () => Navigation.setRoot(next()),
    Push: () => Navigation.push(next()),
    Pop: () => Navigation.pop(),
    'Show modal': () => Navigation.showModal(next()),
    'Show card': () => Navigation.showModal(next('formSheet')),
    'Dismiss modal': () => Navigation.dismissModal(),
    Open: () => Navigation.openIds(),
  },
};
