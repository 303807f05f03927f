/** What a route gives when plain JSON with status 200 won't do. */
export class Answer {
  readonly status: number;
  readonly body: unknown;
  readonly headers: Record<string, string>;

  /** A body of bytes or text goes out as it is, everything else as JSON. */
  constructor(status: number, body: unknown, headers: Record<string, string> = {}) {
    this.status = status;
    this.body = body;
    this.headers = headers;
  }
}

export const created = (body: unknown) => new Answer(201, body);

/** A picture or file. Its address changes with it, so browsers may keep it. */
export const bytes = (body: Buffer | string, type: string) =>
  new Answer(200, body, { 'content-type': type, 'cache-control': 'max-age=86400, private' });

/** Thrown by whatever can't or won't do what was asked. Clients act on some of the ids. */
export class Refusal extends Error {
  readonly status: number;
  readonly id: string;

  constructor(status: number, id: string, message: string) {
    super(message);
    this.status = status;
    this.id = id;
  }
}

export const notFound = (what: string) => new Refusal(404, `app.${what}.get.app_error`, `This ${what} doesn't exist.`);

export const forbidden = () =>
  new Refusal(403, 'api.context.permissions.app_error', 'You do not have the appropriate permissions.');

export const invalid = (name: string) =>
  new Refusal(400, 'api.context.invalid_body_param.app_error', `Invalid or missing ${name}.`);

export const signInFirst = () =>
  new Refusal(401, 'api.context.session_expired.app_error', 'Invalid or expired session, please login again.');
