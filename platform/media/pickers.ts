/**
 * Camera, photo library and documents. All three open the browser's file chooser, which asks for the system's
 * permissions by itself.
 */
import { copyIn } from '@platform/files/files';
import { nameOf } from '@platform/files/stored_path';
import { platformText } from '@platform/text/texts';
import { hasFreshPress, withFreshPress } from './fresh_press';

/** A file that the person handed over, with its own name. `uri` is the app's copy. */
export interface KeptFile {
  uri: string;
  type?: string;
  fileName: string;
  fileSize: number;
}

export interface CameraOptions {
  mediaType: 'photo' | 'video';
}

// These three give no file when the person cancels.

export const launchCamera = ({ mediaType }: CameraOptions) =>
  choose({ accept: mediaType === 'video' ? 'video/*' : 'image/*', capture: 'environment' });

/** A browser lets the person choose either one file or any number, so the caller has to enforce a limit. */
export const launchImageLibrary = ({
  multiple,
  mediaType = 'mixed',
}: {
  multiple: boolean;
  mediaType?: 'photo' | 'mixed';
}) => choose({ accept: mediaType === 'photo' ? 'image/*' : 'image/*,video/*', multiple });

/** `type` is a MIME type, or a family of them such as "image/*". Without one, any file will do. */
export const pickDocuments = (type: string | undefined, { multiple }: { multiple: boolean }) =>
  choose({ accept: type, multiple });

/** Copies the files into a folder: the browser would forget them with the page. `failures` tells why some are missing. */
export async function keepFiles(files: readonly File[], folder: string) {
  const results = await Promise.allSettled(files.map((file) => keep(file, folder)));
  return {
    kept: results.flatMap((result) => (result.status === 'fulfilled' ? result.value : [])),
    failures: results.flatMap((result): unknown[] => (result.status === 'rejected' ? [result.reason] : [])),
  };
}

async function keep(file: File, folder: string): Promise<KeptFile> {
  const uri = await copyIn(file, folder);
  return { uri, type: file.type || undefined, fileName: nameOf(uri), fileSize: file.size };
}

interface Choice {
  accept?: string;
  capture?: 'environment';
  multiple?: boolean;
}

function choose(choice: Choice) {
  const notice = choice.capture ? 'platform.confirm.camera' : 'platform.confirm.files';
  return withFreshPress(platformText(notice), 'platform.confirm.continue', () => openChooser(choice));
}

function openChooser({ accept, capture, multiple = false }: Choice) {
  return new Promise<File[]>((resolve) => {
    // Without a fresh press the browser ignores the click, and the promise would never resolve.
    if (!hasFreshPress()) throw new DOMException('A press is needed', 'NotAllowedError');
    const input = Object.assign(document.createElement('input'), { type: 'file', hidden: true, multiple });
    if (accept) input.accept = accept;
    if (capture) input.setAttribute('capture', capture);
    const answer = () => {
      resolve([...(input.files ?? [])]);
      input.remove();
    };
    input.addEventListener('change', answer);
    input.addEventListener('cancel', answer);
    document.body.append(input); // Safari sends no events to an input outside the page
    input.click();
  });
}
