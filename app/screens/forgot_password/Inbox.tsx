import type { SVGProps } from 'react';

/** A drawing of a person at an open letter box with a letter in it. */
export const Inbox = (props: SVGProps<SVGSVGElement>) => (
  <svg aria-hidden width={325} height={223} fill="none" {...props}>
    <Mailbox />
    <Person />
  </svg>
);

const Mailbox = () => (
  <>
    <path d="M246 128h16v95h-16z" fill="#FFBC1F" />
    <path d="M198 50h86a36 36 0 0 1 36 36v46H198z" fill="#BABEC9" />
    <path d="M198 50a34 34 0 0 1 34 34v48h-68V84a34 34 0 0 1 34-34z" fill="#1E325C" />
    <path d="M172 88h52v34h-52z" fill="#DDDFE4" />
    <path d="M172 88l26 20 26-20M172 122l19-19M224 122l-19-19" stroke="#989DAE" strokeWidth={2} />
    <path d="M274 94V40h24v16h-18v38z" fill="#D24B4E" />
    <circle cx={277} cy={94} r={5} fill="#D24B4E" />
  </>
);

const Person = () => (
  <>
    <path d="M54 122h40l8 46-2 47H82l-3-45-7 45H52l-4-52z" fill="#1C58D9" />
    <path d="M54 122h22l3 48-7 45H52l-4-52z" fill="#000" fillOpacity={0.16} />
    <path d="M51 215h22v8H46c0-5 2-8 5-8zM82 215h18c5 0 9 3 10 8H82z" fill="#1E325C" />

    <path d="M134 96l26-4 8 4-6 7-26 4z" fill="#FFBC1F" />
    <path d="M58 62h28c8 0 13 4 18 11l12 21 20 1v14l-27 1c-4 0-7-2-9-5l-6-9v30H52V70c0-5 2-8 6-8z" fill="#BABEC9" />
    <path d="M52 76l-9 38 9 21 9-4-6-17 8-28z" fill="#BABEC9" stroke="#989DAE" />
    <path d="M94 96v30M60 122h32" stroke="#989DAE" strokeWidth={2} />
    <path d="M52 135l9-4 4 9-6 5z" fill="#FFBC1F" />

    <path d="M64 46h17v17c-5 6-13 6-17 0z" fill="#CC8F00" />
    <path d="M60 20h28v22c0 8-5 13-12 13-9 0-16-7-16-16z" fill="#FFBC1F" />
    <path d="M86 20c4-12-8-19-20-16C50 7 45 22 52 34c2 5 1 9 6 13l6-3 1-12c6-1 8-5 8-10 4 1 9 0 13-2z" fill="#66320A" />
    <path d="M79 30h4M78 45c3 1 5 0 7-2" stroke="#fff" strokeWidth={2} strokeLinecap="round" />
  </>
);
