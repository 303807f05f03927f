/**
 * What people said, by channel: an empty line is a pause until another day, an indented line answers the last one that
 * isn't. In braces stands what became of a message: {pin}, {file pier.png}, {react heart bob cleo}, {urgent}, {ack}.
 */
export const TALK: Record<string, string> = {
  'town-square': `
ann: Good morning, everybody! The new pontoon arrives on Thursday. Please keep the north quay clear from 7. {pin} {react +1 bob cleo dan} {react tada eve}
  dan: Crane is booked from 7:30.
  bob: Does it come with cleats, or shall I bring ours?
  ann: With cleats. Bring the long bolts, please.

eve: The parking permits for next year are ready. Pick them up at the office until Friday.
quin: Thanks! Is there one for a trailer too?
  eve: Yes, ask for the blue one.

max: The ferry is ten minutes late today, fog at the breakwater.
sam: Quiet night otherwise. One fender adrift, it's by the steps now.

ann: @all Storm warning for tonight, gusts up to 9. Double your lines, please. {urgent} {ack}
bob: Done on piers 1 and 2. {react muscle ann sam}
vic: Tug is on standby until midnight.
`,
  'off-topic': `
lea: Fresh cinnamon rolls from 3 o'clock. First come, first served. {react heart ann bob fay nia} {react yum cleo}
oli: On my way
nia: Leave one for me!!

jon: Who lost a boot? Size 44, left foot, found at 6 metres. {react joy ann eve max sam}
quin: Is there a fish in it?
jon: There was.

pia: Sunset from the tower yesterday {file sunset.png} {react heart_eyes ann cleo lea uma}
uma: Beautiful! May I use it for the newsletter?
pia: Of course
`,
  boats: `
bob: The *Marigold* is ready for her sea trial. Hull is dry, engine runs smoothly.
cleo: Wonderful. Tomorrow at high water?
  bob: 10:40, I'll be there.
  cleo: Me too, with two pupils.

cleo: Sea trial went well :sailboat: She makes 6.5 knots with the new sails. Thanks @nia!
nia: Happy to hear it. The reefing lines need an eye, though.
bob: Here is the checklist for the other two boats:\\n\\n- [x] Hull\\n- [x] Rigging\\n- [ ] Electrics, @hal\\n- [ ] Paint, @ivy {pin}
hal: Electrics on Saturday. \`12.6 V\` on both batteries.

ivy: What colour for the *Pelican*? Green or dark blue? {react green_heart cleo nia} {react blue_heart bob ann}
ann: @bob you decide, it's your boat
`,
  repairs: `
dan: The small crane leaks oil again. I've ordered a gasket.
  ray: I have one at the fuel dock, same size.
  dan: You're a star, coming over.

hal: Light 4 on pier 2 is back. It was the fuse, see the plan {file wiring.md}
ann: Thank you! Could you look at the one by the café too?
hal: @ann tomorrow morning.

dan: Cost of the week {file costs.csv}
mia: Booked. The gasket was a bargain.
bob: @ann the winch on the slipway needs a new cable before the next boat comes out. Shall I order one?
`,
  events: `
zoe: Regatta plan, first draft {file regatta.pdf} {pin}
max: The ferry can't stop between 14:00 and 15:00, otherwise fine.
  zoe: Then the prize-giving goes to 15:30.
lea: The café can do 80 lunches.

zoe: Numbers so far:\\n\\n| Class | Boats |\\n|:--|--:|\\n| Dinghies | 23 |\\n| Keelboats | 11 |\\n| Rowing | 7 |
cleo: My pupils bring six more dinghies.
eve: Posters are at the printer's. https://example.com/regatta
`,
  photos: `
pia: Morning at the pier {file pier.png} {react heart ann fay}
pia: And from the water {file boats.png}
fay: That cloud came with 20 mm of rain, by the way.
`,
  board: `
ann: The council agreed to the new breakwater. Please keep it to yourselves until Monday.
eve: What great news! I'll prepare the letter.
  ann: Thank you. Send me the draft first, please.
bob: Finally. Ten years, was it?
ann: Eleven.
`,
  'summer-fair': `
zoe: Thanks to everybody who helped, what a day!
lea: 212 portions of fish soup. A record.
`,
  '@ann @bob': `
bob: Do you have a minute for the slipway plans?
ann: After lunch. Coffee at the café?
bob: Perfect

ann: The plans look good. One question about the rails: are they galvanised?
bob: Yes, and the bolts too. The yard sent a photo {file rails.png}
`,
  '@ann @cleo': `
cleo: Could you open the gate for my class at 8 tomorrow?
ann: Sam will be there.
`,
  '@ann @bob @cleo': `
cleo: Eve's birthday is next week. A cake?
bob: And a new mug, hers lost its handle.
ann: I'll ask Lea. Not a word in the office!
`,
  '@ann @otto': `
otto: My last day. The keys to the crane are in your drawer.
ann: Thank you for everything. Fair winds!
`,
  customs: `
tess: The freighter at pier 3 is cleared.
vic: Then we tow her out at high water.
`,
};
