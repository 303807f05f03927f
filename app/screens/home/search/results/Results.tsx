import { useReturningFocus } from '@platform/navigation/use_returning_focus';
import { Freeze } from '@platform/react_native/Freeze';
import { type CSSProperties, type ReactNode, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { Loading } from '@/components/Loading';
import { type TabType, TabTypes } from '@/constants/search_tabs';

interface Props {
  selectedTab: TabType;
  messages: ReactNode;
  /** Nothing while they are searched. */
  files: ReactNode;
}

/**
 * Two panes side by side. The selected one slides into view, and both keep their scroll position. They take the focus,
 * which the field has left for them.
 */
export function Results({ selectedTab, messages, files }: Props) {
  const showsMessages = selectedTab === TabTypes.MESSAGES;
  const element = useRef<HTMLDivElement>(null);
  useReturningFocus(element, { covered: false });
  return (
    <div ref={element} style={frame} tabIndex={-1}>
      <View style={[styles.panes, !showsMessages && styles.atFiles]}>
        <Pane isShown={showsMessages}>{messages}</Pane>
        <Pane isShown={!showsMessages}>{files}</Pane>
      </View>
    </div>
  );
}

const Pane = ({ isShown, children }: { isShown: boolean; children: ReactNode }) => (
  <div inert={!isShown} role="tabpanel" style={pane}>
    {children ? <Freeze freeze={!isShown}>{children}</Freeze> : isShown && <ResultsLoading />}
  </div>
);

export const ResultsLoading = () => (
  <Loading size="large" containerStyle={styles.loading} testID="search_results.loading" />
);

// With "hidden" instead of "clip" the browser could still scroll the other pane into view.
const frame: CSSProperties = {
  display: 'flex',
  flex: 1,
  flexDirection: 'column',
  minHeight: 0,
  outline: 'none',
  overflow: 'clip',
};
const pane: CSSProperties = { display: 'flex', flexDirection: 'column', position: 'relative', width: '50%' };

const styles = StyleSheet.create({
  loading: { flex: 1, justifyContent: 'center' },
  panes: { flex: 1, flexDirection: 'row', transitionDuration: '250ms', transitionProperty: 'transform', width: '200%' },
  atFiles: { transform: 'translateX(-50%)' },
});
