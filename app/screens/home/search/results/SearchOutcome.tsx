import { Platform } from '@platform/react_native/platform';
import { useState } from 'react';
import { KeyboardAvoidingView, StyleSheet } from 'react-native';
import { Loading } from '@/components/Loading';
import { ServerLoadError } from '@/components/ServerLoadError';
import type { TabType } from '@/constants/search_tabs';
import { asServersRead } from '@/screens/home/search/search_text';
import type { TeamPickerProps } from '@/screens/home/search/TeamPicker';
import type { Search } from '@/screens/home/search/use_search';
import { FoundFiles } from './FoundFiles';
import { FoundMessages } from './FoundMessages';
import { Header } from './Header';
import { Results } from './Results';

interface Props {
  search: Search;
  picker: TeamPickerProps;
  selectedTab: TabType;
  onTabSelect: (tab: TabType) => void;
  /** The height of the screen's header, below which the results begin. */
  top: number;
}

/** The results of a search, once messages and files have both arrived. The header stays for later searches. */
export function SearchOutcome({ search, picker, selectedTab, onTabSelect, top }: Props) {
  const { answer: messages, retry: retryMessages } = search.messages;
  const { answer: files, retry: retryFiles } = search.files;
  const [hasHeader, setHasHeader] = useState(false);
  if (messages && files && !hasHeader) setHasHeader(true);

  function retry() {
    if (messages?.error) retryMessages();
    if (files?.error) retryFiles();
  }

  const searchValue = asServersRead(search.searched ?? '');
  const failure = <ServerLoadError isOnCenterBg error={messages?.error ?? files?.error} onRetry={retry} />;
  return (
    <KeyboardAvoidingView behavior="padding" enabled={Platform.OS === 'ios'} style={[styles.all, { marginTop: top }]}>
      {hasHeader && (
        <Header
          {...{ picker, selectedTab, onTabSelect }}
          selectedFilter={search.filter}
          onFilterChanged={search.setFilter}
        />
      )}
      {messages && files ? (
        <Results
          selectedTab={selectedTab}
          messages={
            messages.error ? (
              failure
            ) : (
              <FoundMessages first={messages} searchPage={search.messages.searchPage} searchValue={searchValue} />
            )
          }
          files={
            files.error ? (
              failure
            ) : (
              <FoundFiles fileInfos={files.files} fileChannelIds={files.channels} searchValue={searchValue} />
            )
          }
        />
      ) : (
        <Loading size="large" containerStyle={styles.loading} testID="search_results.loading" />
      )}
    </KeyboardAvoidingView>
  );
}

const styles = StyleSheet.create({
  all: { flex: 1 },
  loading: { flex: 1, justifyContent: 'center' },
});
