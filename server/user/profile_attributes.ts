import { Refusal } from '@server/http/answer';
import { routes } from '@server/http/router';
import type { Store } from '@server/store';
import { findUser } from './people';

export const profileAttributeRoutes = routes({
  'GET /custom_profile_attributes/fields': ({ store }) => withAttributes(store).attributeFields,
  'GET /users/:user/custom_profile_attributes': (call) =>
    withAttributes(call.store).attributeValues.get(findUser(call.store, call.part('user')).id) ?? {},
  'PATCH /custom_profile_attributes/values': ({ store, user, body }) => {
    const known = withAttributes(store).attributeFields.filter(({ id }) => body.has(id));
    const changes = Object.fromEntries(known.map(({ id }) => [id, body.text(id)]));
    const values = { ...store.attributeValues.get(user.id), ...changes };
    store.attributeValues.set(user.id, values);
    return values;
  },
});

/** Refuses while the feature is switched off. */
function withAttributes(store: Store) {
  if (store.config.FeatureFlagCustomProfileAttributes === 'true') return store;
  throw new Refusal(501, 'api.custom_profile_attributes.disabled.app_error', 'Custom profile attributes are disabled.');
}
