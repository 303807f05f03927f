/*
 * Follows a share from raw data to post: `sharedText` makes one string of the fields,
 * `splitSharedItems` takes a leading link out of it, and `postText` puts that link at the end.
 * Further tables check the limits for files and the size at which a picture is drawn. The last
 * test walks through the shared state, where the order of the calls is what matters.
 */
import { type SharedItem, sharedText } from '@platform/media/shared_data';
import { afterEach, expect, test } from 'vitest';
import { getIntlShape } from '@/i18n/messages';
import { findBrokenLimit, imageDimensions, isOverLimit } from './content/attachment_limits';
import { postText, splitSharedItems } from './shared_content';
import {
  getShareExtensionState,
  resetShareExtensionState,
  setShareExtensionChannelId,
  setShareExtensionServerUrl,
  setShareExtensionUserAndChannelIds,
} from './state';

// The state lives in the module, so without this a server or channel would leak into the next
// test.
afterEach(resetShareExtensionState);

const LINK = 'https://a.example';
const MB = 1024 * 1024;

// Each row has the shared fields, the link to preview and the text to post. In the first, the link
// goes and " some words" keeps its space, then a blank line and the link follow. A comma right
// after the link may stay behind in the message, but in "/Köln" the leftover "öln" is no
// punctuation, so nothing is taken out.
test.each([
  [{ text: `${LINK} some words` }, LINK, ` some words\n\n${LINK}`],
  [{ title: 'A page', url: LINK }, LINK, LINK],
  [{ title: 'A page', text: 'Look', url: LINK }, LINK, ` Look\n\n${LINK}`],
  [{ text: `Look: ${LINK}`, url: LINK }, undefined, `Look: ${LINK}`],
  [{ text: `${LINK}, look` }, LINK, `, look\n\n${LINK}`],
  [{ text: `${LINK}، انظر` }, LINK, `، انظر\n\n${LINK}`],
  [{ text: `${LINK}/Köln at night` }, undefined, `${LINK}/Köln at night`],
  [{ url: `${LINK}/?ids[]=1` }, undefined, `${LINK}/?ids[]=1`],
  [{ text: 'ftp://a.example files' }, undefined, 'ftp://a.example files'],
  [{ title: 'A title alone' }, undefined, 'A title alone'],
  [{ title: 'a.png', files: [{ name: 'a.png', type: 'image/png' }] }, undefined, ''],
])('the share %j previews %s and posts %j', (fields, link, post) => {
  const value = sharedText({ title: '', text: '', url: '', files: [], ...fields });
  const content = splitSharedItems([{ isString: true, value }]);
  expect([content.linkPreviewUrl, postText(content)]).toEqual([link, post]);
});

const file = (megabytes: number, more?: Partial<SharedItem>): SharedItem => ({
  isString: false,
  value: 'file:///a',
  size: megabytes * MB,
  ...more,
});
/**
 * At 1 MB a picture stays far below the size limit, so its dimensions decide.
 */
const picture = (width: number, height: number, type = 'image/png') => file(1, { width, height, type });
const TOO_MANY_PIXELS = 'Image exceeds maximum dimensions of 7680 x 4320 px';

// Each row has the files, the changed limits, the message and the indexes of the marked files. The
// first row shares 180 MB and passes, because the limit counts per file and exactly 100 MB is
// allowed. With one file allowed, two files break the count, and that is told before the 120 MB of
// the second.
test.each([
  [[file(40), file(40), file(100)], {}, undefined, []],
  [[file(40), file(120), file(40)], {}, 'Each file must be less than 100 MB', [1]],
  [[file(120)], {}, 'File must be less than 100 MB', [0]],
  [[file(1), file(120)], { maxFileCount: 1 }, 'You can only share 1 file on this server', [1]],
  [[file(120)], { canUploadFiles: false }, 'File uploads are disabled for the selected server', [0]],
  [[picture(7680, 4320), picture(8000, 5000)], {}, TOO_MANY_PIXELS, [1]],
  [[picture(8000, 5000, 'video/mp4')], {}, TOO_MANY_PIXELS, []],
])('case %# of the limits tells the first that is broken, and marks the files', (files, changed, text, marked) => {
  const limits = { canUploadFiles: true, maxFileCount: 10, maxFileSize: 100 * MB, ...changed };
  const broken = findBrokenLimit(files, limits);
  expect(broken && getIntlShape('en').formatMessage(broken, broken.values)).toBe(text);
  // `isOverLimit` gets one file and the size limit, so a file of 120 MB is marked even where the
  // message is about the count or about disabled uploads.
  expect(files.flatMap((each, index) => (isOverLimit(each, limits.maxFileSize) ? index : []))).toEqual(marked);
});

// 4000 × 3000 shrinks by 156 / 3000 = 0.052 to 208 × 156. By the same rule 200 × 12000 would be
// 2.6 wide, but 48 is expected, and 8000 × 10 keeps its height of 10 instead of 0.45. A small
// picture isn't enlarged.
test.each([
  [4000, 3000, 208, 156],
  [1000, 3000, 52, 156],
  [8000, 10, 360, 10],
  [200, 12000, 48, 156],
  [40, 30, 40, 30],
])('a picture of %i × %i is shown as %i × %i', (fullWidth, fullHeight, width, height) => {
  // The height comes first here, unlike in the table.
  expect(imageDimensions(fullHeight, fullWidth, { maxHeight: 156, maxWidth: 360 })).toEqual({ width, height });
});

test('a picked channel stays until another server is chosen, and never goes with that one', () => {
  const target = () => {
    const { serverUrl, userId, channelId } = getShareExtensionState();
    return [serverUrl, userId, channelId];
  };
  setShareExtensionServerUrl('harbour');
  // This fills `channelId` but not `choice`, so a channel set this way wouldn't come back after a
  // lock.
  setShareExtensionUserAndChannelIds('bob', 'current');
  setShareExtensionChannelId('picked');
  setShareExtensionUserAndChannelIds('bob', 'now current');
  // The same server again changes nothing, so the user stays too.
  setShareExtensionServerUrl('harbour');
  expect(target()).toEqual(['harbour', 'bob', 'picked']);
  setShareExtensionServerUrl(undefined); // its lock stays shut
  expect(target()).toEqual([undefined, undefined, undefined]);
  // `choice` outlived the lock and brings the channel back; the user has to be set anew.
  setShareExtensionServerUrl('harbour');
  expect(target()).toEqual(['harbour', undefined, 'picked']);
  setShareExtensionServerUrl('pier');
  expect(target()).toEqual(['pier', undefined, undefined]);
});
