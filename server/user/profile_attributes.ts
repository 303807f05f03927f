import { routes } from '@server/http/router';
import { findUser } from './people';

export const profileAttributeRoutes = routes({
  'GET /custom_profile_attributes/fields': ({ store }) => store.attributeFields,
  'GET /users/:user/custom_profile_attributes': (call) =>
    call.store.attributeValues.get(findUser(call.store, call.part('user')).id) ?? {},
  'PATCH /custom_profile_attributes/values': ({ store, user, body }) => {
    const known = store.attributeFields.filter(({ id }) => body.has(id));
    const changes = Object.fromEntries(known.map(({ id }) => [id, body.text(id)]));
    const values = { ...store.attributeValues.get(user.id), ...changes };
    store.attributeValues.set(user.id, values);
    return values;
  },
});
