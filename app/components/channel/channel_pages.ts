import { BehaviorSubject } from 'rxjs';
import type { ApiChannel } from '@/types/channel';

interface State {
  channels: readonly ApiChannel[];
  /** "complete" means that there are no more channels. After "failed", nothing is loaded until `retry` is called. */
  status: 'idle' | 'loading' | 'failed' | 'complete';
}

/** Resolves to undefined if the request fails. */
type FetchPage = (page: number) => Promise<readonly ApiChannel[] | undefined>;

/** A list of channels that the server sends in pages. Loads one page at a time. */
export class ChannelPages {
  #state = new BehaviorSubject<State>({ channels: [], status: 'idle' });
  #nextPage = 0;
  #fetchPage: FetchPage;
  #isWanted: (channel: ApiChannel) => boolean;

  constructor(fetchPage: FetchPage, isWanted: (channel: ApiChannel) => boolean) {
    this.#fetchPage = fetchPage;
    this.#isWanted = isWanted;
  }

  getState = (): State => this.#state.value;

  subscribe = (listener: () => void) => {
    const subscription = this.#state.subscribe(listener);
    return () => subscription.unsubscribe();
  };

  /** Loads pages until one of them contains new channels. */
  loadMore = async () => {
    if (this.getState().status !== 'idle') return;
    this.#change({ status: 'loading' });
    while (this.getState().status === 'loading') this.#add(await this.#fetchPage(this.#nextPage));
  };

  retry = () => {
    if (this.getState().status === 'failed') this.#change({ status: 'idle' });
    return this.loadMore();
  };

  #add(page: readonly ApiChannel[] | undefined) {
    if (!page) return this.#change({ status: 'failed' });
    if (!page.length) return this.#change({ status: 'complete' });
    this.#nextPage++;
    const { channels } = this.getState();
    const known = new Set(channels.map(({ id }) => id));
    const added = page.filter((channel) => !known.has(channel.id) && this.#isWanted(channel));
    if (added.length) this.#change({ channels: [...channels, ...added], status: 'idle' });
    else if (!this.#state.observed) this.#change({ status: 'idle' }); // stops here, since nobody is subscribed any more
  }

  #change = (values: Partial<State>) => this.#state.next({ ...this.getState(), ...values });
}
