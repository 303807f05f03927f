import { isBloated } from '@platform/media/picture_size';

/** Gives a picture's file as an element may show it, or an error if that would block the page. */
export async function guardPicture(answer: Response): Promise<Response> {
  const beginning = answer.clone().body;
  if (!beginning || !(await isBloated(beginning))) return answer;
  void answer.body?.cancel();
  return Response.error();
}
