import { write } from '@platform/files/files';
import { readMedia } from './read_media';

/** `width` and `height` are those of the video, in pixels. */
interface VideoFrame {
  path: string;
  width: number;
  height: number;
}

const LONGEST_SIDE = 1280;
/** The largest films of cameras have so many. A short file can hold a picture that takes a gigabyte. */
const MOST_POINTS = 8192 * 4320;

let last: Promise<unknown> | undefined;
/** The addresses of videos that are too large, or that this device can't decode. Another try would load them in vain. */
const withoutPicture = new Set<string>();

/**
 * Writes the frame at `timeMs`, or the middle one of a shorter video, to `path` as a JPEG. `uri` is a server's address
 * or a local path. Fails when the video can't be read. Frames are made one at a time, since a phone has few decoders.
 */
export function saveVideoFrame(uri: string, timeMs: number, path: string): Promise<VideoFrame> {
  const frame = Promise.allSettled([last]).then(() => makeFrame(uri, timeMs / 1000, path));
  last = frame;
  return frame;
}

async function makeFrame(uri: string, seconds: number, path: string) {
  if (withoutPicture.has(uri)) throw noPicture();
  const video = Object.assign(document.createElement('video'), { muted: true, playsInline: true });
  return readMedia(video, uri, async (next) => {
    await next('loadedmetadata');
    const points = video.videoWidth * video.videoHeight;
    if (!points || points > MOST_POINTS) {
      if (/^(blob|https?):/i.test(uri)) withoutPicture.add(uri); // another file may take the place of a local one
      throw noPicture();
    }
    video.currentTime = seconds < video.duration ? seconds : video.duration / 2;
    await next('seeked');
    await write(path, await pictureOf(video));
    return { path, width: video.videoWidth, height: video.videoHeight };
  });
}

const noPicture = () => new Error('The video has no picture');

function pictureOf(video: HTMLVideoElement) {
  const { videoWidth, videoHeight } = video;
  const scale = Math.min(LONGEST_SIDE / Math.max(videoWidth, videoHeight), 1);
  const canvas = new OffscreenCanvas(Math.ceil(videoWidth * scale), Math.ceil(videoHeight * scale));
  canvas.getContext('2d')?.drawImage(video, 0, 0, canvas.width, canvas.height);
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.8 });
}
