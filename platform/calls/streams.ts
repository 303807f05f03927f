const shown = new Map<string, MediaStream>();

/** Fails when the person refuses, when there is no microphone, and on a page that came without HTTPS. */
export async function openMicrophone() {
  return navigator.mediaDevices.getUserMedia({ audio: true, video: false });
}

/** A URL that stands for the stream until `releaseStream`, so that state can hold a plain text. `RTCView` shows it. */
export function streamURL(stream: MediaStream) {
  const url = `stream:${stream.id}`;
  shown.set(url, stream);
  return url;
}

export const streamAt = (url: string) => shown.get(url);

/** Stops every track, which closes a microphone, and forgets the stream's URL. */
export function releaseStream(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop();
  shown.delete(streamURL(stream));
}
