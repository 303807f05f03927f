import { appsRoutes } from './apps';
import { bookmarkRoutes } from './bookmark';
import { callsRoutes } from './calls';
import { categoryRoutes } from './category';
import { channelRoutes } from './channel';
import { emojiRoutes } from './emoji';
import { fileRoutes } from './file';
import { groupRoutes } from './group';
import { integrationRoutes } from './integration';
import { npsRoutes } from './nps';
import * as paths from './paths';
import { postRoutes } from './post';
import { preferenceRoutes } from './preference';
import { profileAttributeRoutes } from './profile_attribute';
import { reactionRoutes } from './reaction';
import { Requester, type Session } from './request';
import { systemRoutes } from './system';
import { teamRoutes } from './team';
import { termsRoutes } from './terms';
import { threadRoutes } from './thread';
import { userRoutes } from './user';

const routes = (requester: Requester) => ({
  ...paths,
  ...appsRoutes(requester),
  ...bookmarkRoutes(requester),
  ...callsRoutes(requester),
  ...categoryRoutes(requester),
  ...channelRoutes(requester),
  ...emojiRoutes(requester),
  ...fileRoutes(requester),
  ...groupRoutes(requester),
  ...integrationRoutes(requester),
  ...npsRoutes(requester),
  ...postRoutes(requester),
  ...preferenceRoutes(requester),
  ...profileAttributeRoutes(requester),
  ...reactionRoutes(requester),
  ...systemRoutes(requester),
  ...teamRoutes(requester),
  ...termsRoutes(requester),
  ...threadRoutes(requester),
  ...userRoutes(requester),
});

type Routes = ReturnType<typeof routes>;

export interface Client extends Routes {}

/** The REST client of one server. Every route is a method, as in `client.createPost(…)`. */
// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: the constructor puts every route in its place.
export class Client extends Requester {
  constructor(apiClient: Session, { bearerToken, csrfToken }: { bearerToken?: string; csrfToken?: string } = {}) {
    super(apiClient, { bearerToken, csrfToken });
    Object.assign(this, routes(this));
  }
}
