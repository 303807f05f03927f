import { toMilliseconds } from './duration';

/** How many files a message may have. */
export const MAX_FILE_COUNT = 10;
/** The same on servers before version 6. */
export const OLD_MAX_FILE_COUNT = 5;

/** While the app isn't in front, the progress of an upload is stored this often at most, in milliseconds. @public */
export const PROGRESS_TIME_TO_STORE = /* @__PURE__ */ toMilliseconds({ seconds: 60 });

const WORD_TYPES = ['doc', 'docx', 'odt'];
const PDF_TYPES = ['pdf'];
const TEXT_TYPES = ['txt', 'rtf'];

const CODE_TYPES = `
  as applescript osascript scpt bash sh zsh clj boot cl2 cljc cljs cljs.hl cljscm cljx hic coffee _coffee cake
  cjsx cson iced cpp c cc h c++ h++ hpp cs csharp css d di dart delphi dpr dfm pas pascal freepascal lazarus
  lpr lfm diff django jinja dockerfile docker erl f90 f95 fsharp fs gcode nc go groovy handlebars hbs html.hbs
  html.handlebars hs hx java jsp js jsx json jl kt ktm kts less lisp lua mk mak md mkdown mkd matlab m mm objc
  obj-c ml perl pl php php3 php4 php5 php6 ps ps1 pp py gyp r ruby rb gemspec podspec thor irb rs scala scm
  sld scss st sql swift ts tex vbnet vb bas vbs v veo xml html xhtml rss atom xsl plist yaml
`
  .trim()
  .split(/\s+/);

type Kind =
  | 'AUDIO'
  | 'CODE'
  | 'DOCUMENT'
  | 'IMAGE'
  | 'PATCH'
  | 'PDF'
  | 'PRESENTATION'
  | 'SPREADSHEET'
  | 'TEXT'
  | 'VIDEO'
  | 'WORD'
  | 'ZIP';

/** File name extensions, in lower case and without the dot. */
export const Files: Readonly<Record<`${Kind}_TYPES`, readonly string[]>> = {
  AUDIO_TYPES: ['mp3', 'wav', 'wma', 'm4a', 'flac', 'aac', 'ogg'],
  CODE_TYPES,
  IMAGE_TYPES: ['jpg', 'gif', 'bmp', 'png', 'jpeg', 'tiff', 'tif', 'svg', 'psd', 'xcf'],
  PATCH_TYPES: ['patch'],
  PDF_TYPES,
  PRESENTATION_TYPES: ['ppt', 'pptx', 'odp'],
  SPREADSHEET_TYPES: ['xls', 'xlsx', 'csv', 'ods'],
  TEXT_TYPES,
  VIDEO_TYPES: ['mp4', 'avi', 'webm', 'mkv', 'wmv', 'mpg', 'mov', 'flv', 'ogm', 'mpeg'],
  WORD_TYPES,
  ZIP_TYPES: ['zip'],
  DOCUMENT_TYPES: [...WORD_TYPES, ...PDF_TYPES, ...TEXT_TYPES],
};
