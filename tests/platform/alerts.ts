import { Alert, BackHandler, ToastAndroid } from 'react-native';
import type { Block } from './Block';

export const alerts: Block = {
  title: 'Alerts',
  actions: {
    Two: (_, tell) => {
      const button = (text: string, style?: 'cancel') => ({ text, style, onPress: () => tell(text) });
      Alert.alert('First', 'Escape, back and a press beside it say no.', [button('No', 'cancel'), button('Yes')]);
      Alert.alert('Second', 'This one waits for an answer.', [button('Left'), button('Right')]);
    },
    Toast: (text) => ToastAndroid.show(text || 'A toast', ToastAndroid.SHORT),
    'End the app': () => BackHandler.exitApp(),
  },
};
