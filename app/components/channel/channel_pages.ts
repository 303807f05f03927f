import { BehaviorSubject } from 'rxjs';
import type { ApiChannel } from '@/types/channel';

interface State {
  channels: readonly ApiChannel[];
  /** "complete": there are no more. After a failure none are asked for until someone says so. */
  status: 'idle' | 'loading' | 'failed' | 'complete';
}

/** Nothing where it fails. */
type FetchPage = (page: number) => Promise<readonly ApiChannel[] | undefined>;

/** Channels that a server gives page by page, one request at a time. */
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

  /** Until there is something new to see. */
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
    else if (!this.#state.observed) this.#change({ status: 'idle' }); // nobody waits any more
  }

  #change = (values: Partial<State>) => this.#state.next({ ...this.getState(), ...values });
}
