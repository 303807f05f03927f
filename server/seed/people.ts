/*
 * Fills the store with a fixed cast: people from one text table, two bots and a deleted user. The
 * same table yields the list of names for signing in, so a new row feeds both. `addPeople` must
 * store the rows before it adjusts single users, because `person` finds them by scanning the store
 * and throws when a name is absent.
 */
import type { Store } from '@server/store';
import { sketch } from '@server/user/pictures';
import { newUser } from '@server/user/users';

/** User name, full name and position. The people who are named most come first. */
const PEOPLE = `
ann   Ann Berg         Harbour master
bob   Bob Okafor       Boat builder
cleo  Cleo Marin       Sailing teacher
dan   Dan Whitlock     Crane driver
eve   Eve Santos       Office
fay   Fay Lindqvist    Weather watch
gus   Gus Petrov       Visitor from the yard next door
hal   Hal Nakamura     Electrician
ivy   Ivy Adeyemi      Painter
jon   Jon Castellano   Diver
kim   Kim Halloran     Lighthouse keeper
lea   Lea Moreau       Café
max   Max Dietrich     Ferry captain
mia   Mia Kowalski     Accounts
nia   Nia Thompson     Sail maker
oli   Oli Svensson     Apprentice
pia   Pia Romano       Photographer
quin  Quin Abara       Fisher
ray   Ray Delgado      Fuel dock
sam   Sam O'Connor     Night watch
tess  Tess van Dijk    Customs
uma   Uma Krishnan     Marine biologist
vic   Vic Laurent      Tug boat
wes   Wes Harper       New here
zoe   Zoë Almeida      Events
`;

/** The name of everybody who can sign in. */
export const ACCOUNTS = Array.from(PEOPLE.matchAll(/^\w+/gm), ([name]) => name);

/** What `mia` is asked for after her password. */
export const MFA_CODE = '246810';

const SAILING_BOAT = 'M60 26v48H32zM72 40l22 34H72zM26 86h76L90 104H38z';

export function addPeople(store: Store) {
  // Two or more spaces end the full name, so single spaces may stand inside it. A row with just
  // one space there is skipped here, though `ACCOUNTS` still lists its name.
  for (const [, name = '', full = '', position = ''] of PEOPLE.matchAll(/^(\w+) +(.+?) {2,}(.+)$/gm)) {
    // Only the first word is the first name: `Tess van Dijk` becomes `Tess` and `van Dijk`.
    const [first_name = '', ...last] = full.split(' ');
    const user = Object.assign(newUser(store, name), { first_name, last_name: last.join(' '), position });
    store.users.set(user.id, user);
  }
  person(store, 'ann').roles = 'system_user system_admin';
  person(store, 'gus').roles = 'system_guest';
  person(store, 'sam').auth_service = 'saml';
  person(store, 'bob').nickname = 'Bobby';
  store.mfaCodes.set(person(store, 'mia').id, MFA_CODE);
  person(store, 'mia').mfa_active = true;
  store.pictures.set(person(store, 'cleo').id, sketch('#176b87', SAILING_BOAT));
  person(store, 'cleo').last_picture_update = store.now();

  addBot(store, 'feedbackbot', 'Asks what you think');
  addBot(store, 'logbook', 'Reads the instruments');
  // Stays in the store with `delete_at` set, but has no row in `PEOPLE` and so is not in
  // `ACCOUNTS`.
  const gone = newUser(store, 'otto');
  gone.delete_at = store.now();
  store.users.set(gone.id, gone);
}

/**
 * Bots and deleted users are found too.
 */
export function person(store: Store, name: string) {
  for (const user of store.users.values()) if (user.username === name) return user;
  throw new Error(`Nobody is called ${name}`);
}

function addBot(store: Store, name: string, bot_description: string) {
  const bot = Object.assign(newUser(store, name), { is_bot: true, bot_description });
  store.users.set(bot.id, bot);
}
