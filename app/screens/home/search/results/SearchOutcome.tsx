/*
 * Decides what stands below the search screen's header: a loading sign, an error or the results.
 * Messages and files are answered separately, and the first view of a search waits for both. After
 * that a new file filter sets just the files pane back to loading, while a new search replaces
 * both panes but leaves the tabs and filter in place.
 */
import { Platform } from '@platform/react_native/platform';
import { useState } from 'react';
import { KeyboardAvoidingView, StyleSheet } from 'react-native';
import { ServerLoadError } from '@/components/ServerLoadError';
import type { TabType } from '@/constants/search_tabs';
import { asServersRead } from '@/screens/home/search/search_text';
import type { TeamPickerProps } from '@/screens/home/search/TeamPicker';
import type { Search } from '@/screens/home/search/use_search';
import { FoundFiles } from './FoundFiles';
import { FoundMessages } from './FoundMessages';
import { Header } from './Header';
import { Results, ResultsLoading } from './Results';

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
  // The messages whose files have arrived too. They stay on screen while another file filter is applied.
  const [complete, setComplete] = useState<typeof messages>();
  // Setting state while rendering makes React render again at once, before the children, and the
  // comparison ends the loop. With a new filter `files` is undefined but `messages` is the same
  // object, so `complete` still matches. With a new search `messages` is undefined, so the panes
  // go, while the old `complete` keeps the header.
  if (messages && files && complete !== messages) setComplete(messages);

  // Repeats just the requests that failed, so a good answer isn't thrown away because the other
  // one is missing.
  function retry() {
    if (messages?.error) retryMessages();
    if (files?.error) retryFiles();
  }

  // The text as it was sent. Its straight quotes matter, since `patternsOfPosts` recognises a
  // phrase by them.
  const searchValue = asServersRead(search.searched?.text ?? '');
  // Both panes may show this element. If both requests failed, it carries the messages' error.
  const failure = <ServerLoadError isOnCenterBg error={messages?.error ?? files?.error} onRetry={retry} />;
  // Undefined while the files are searched, which `Results` takes as the sign to show loading in
  // that pane.
  const foundFiles = files && !files.error && (
    <FoundFiles fileInfos={files.files} fileChannelIds={files.channels} searchValue={searchValue} />
  );
  return (
    <KeyboardAvoidingView behavior="padding" enabled={Platform.OS === 'ios'} style={[styles.all, { marginTop: top }]}>
      {complete && (
        <Header
          {...{ picker, selectedTab, onTabSelect }}
          selectedFilter={search.filter}
          onFilterChanged={search.setFilter}
        />
      )}
      {messages && complete === messages ? (
        <Results
          selectedTab={selectedTab}
          messages={
            messages.error ? (
              failure
            ) : (
              <FoundMessages first={messages} searchPage={search.messages.searchPage} searchValue={searchValue} />
            )
          }
          files={files?.error ? failure : foundFiles}
        />
      ) : (
        <ResultsLoading />
      )}
    </KeyboardAvoidingView>
  );
}

const styles = StyleSheet.create({ all: { flex: 1 } });
