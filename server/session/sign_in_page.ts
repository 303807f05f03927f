/** Stands in for an external sign-in service. It takes the same names and passwords, but asks for no code. */
import { Answer, invalid, Refusal } from '@server/http/answer';
import type { OpenCall } from '@server/http/call';
import { openRoutes } from '@server/http/router';
import { checkPassword, startSession } from './sessions';

/** In the place of another service that knows who people are: takes the same names and passwords, without a code. */
const show = ({ message = '', status = 200 }: { message?: string; status?: number } = {}) =>
  new Answer(status, pageWith(message), { 'content-type': 'text/html; charset=utf-8' });

/**
 * Answers the posted form. On success the browser is sent back to redirect_to with the session's
 * token and CSRF value in the query; a refused login shows the form again with the reason.
 */
function signIn(call: OpenCall) {
  const target = call.query.get('redirect_to') ?? '';
  // Checked before the password, so that no session is started that could not be handed over.
  if (!URL.canParse(target)) throw invalid('redirect_to');
  try {
    // Calls checkPassword directly, not the API login's identify, which is where a code would be
    // demanded.
    const { token, session } = startSession(call.chat, checkPassword(call), { agent: call.header('user-agent') });
    const back = new URL(target);
    // Using set keeps other parameters that the target already has and replaces earlier values of
    // these two.
    back.searchParams.set('VLAUTHTOKEN', token);
    back.searchParams.set('VLCSRF', session.props?.csrf ?? '');
    // After a 303 the browser fetches the target with GET instead of posting the form again.
    return new Answer(303, '', { location: back.href });
  } catch (error) {
    // The page keeps the status of the refusal, such as 401. Other errors are not the user's doing
    // and go on to the caller.
    if (error instanceof Refusal) return show({ message: error.message, status: error.status });
    throw error;
  }
}

/**
 * The form has no action, so it posts to the address it was loaded from, with redirect_to still in
 * the query. Each path therefore needs both GET and POST.
 */
export const signInPageRoutes = openRoutes({
  'GET /login/sso/saml': () => show(),
  'POST /login/sso/saml': signIn,
  'GET /oauth/:provider/mobile_login': () => show(),
  'POST /oauth/:provider/mobile_login': signIn,
});

const pageWith = (message: string) => `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Harbour ID</title>
<style>
  :root { color-scheme: light dark }
  body { font: 16px/24px system-ui, sans-serif; margin: 15vh auto; max-width: 320px; padding: 24px }
  form, label { display: grid; gap: 4px }
  form { gap: 16px }
  input, button { font: inherit; padding: 8px }
</style>
<form method="post" enctype="multipart/form-data">
  <h1>Harbour ID</h1>
  <label>Name <input name="login_id" autocomplete="username" autocapitalize="none" autofocus required></label>
  <label>Password <input name="password" type="password" autocomplete="current-password" required></label>
  <p role="alert">${message}</p>
  <button>Sign in</button>
</form>
</html>`;
