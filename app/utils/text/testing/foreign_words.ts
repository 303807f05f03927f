/**
 * What people write who don't write English, for all tests of names, searches, digits and cut texts. `name` and
 * `channel` may be typed as `typedName` and `typedChannel`.
 */
export const FOREIGN_WORDS = {
  athens: {
    locale: 'el',
    name: 'Ελένη Παπαδοπούλου',
    typedName: 'ελενη',
    channel: 'Γραφείο Αθήνας',
    typedChannel: 'γραφειο',
  },
  istanbul: {
    locale: 'tr',
    name: 'İpek Işık',
    typedName: 'ipek',
    channel: 'İzmir Ofisi',
    typedChannel: 'izmir',
  },
  zurich: {
    locale: 'de',
    name: 'Jörg Groß',
    typedName: 'jorg',
    channel: 'Zürich Büro',
    typedChannel: 'zurich',
  },
  tehran: {
    locale: 'fa',
    name: 'محمد الأحمد',
    typedName: 'محمد',
    channel: 'دفتر تهران',
    typedChannel: 'تهران',
  },
  // An Arabic keyboard wrote the names, a Persian one the terms.
  karaj: {
    locale: 'fa',
    name: 'علي كريمي',
    typedName: 'علی',
    channel: 'يادداشت‌ها',
    typedChannel: 'یادداشت',
  },
  delhi: {
    locale: 'hi',
    name: 'क्षितिज शर्मा',
    typedName: 'क्षितिज',
    channel: 'दिल्ली कार्यालय',
    typedChannel: 'दिल्ली',
  },
  bangkok: {
    locale: 'th',
    name: 'น้ำฝน ศรีสุข',
    typedName: 'น้ำฝน',
    channel: 'สำนักงานกรุงเทพ',
    typedChannel: 'กรุงเทพ',
  },
  seoul: {
    locale: 'ko',
    name: '김민준',
    typedName: '민준',
    channel: '서울 사무실',
    typedChannel: '서울',
  },
  tokyo: {
    locale: 'ja',
    name: '山田 花子',
    typedName: '花子',
    channel: '東京オフィス',
    typedChannel: '東京',
  },
} as const;
