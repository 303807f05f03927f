import { Image } from 'react-native';
import type { Size } from '@/utils/images';
import { pictureAddress } from '@/utils/picture_address';

/** In pixels. Rejects when the picture can't be read. */
export const getImageSize = (uri: string): Promise<Size> => Image.getSize(pictureAddress(uri));
