/*
 * Draws the faces of the seed's people as SVG text, 400 by 400. A Look holds what differs between
 * them, and portrait lays it around one common body and head. The strings are made once, when the
 * module is loaded, and are kept in portraits by name.
 */
import { disc, line, path, sky, svg } from './shapes';

/**
 * Both hair outlines are path data in the coordinates of the whole picture and get the one hair
 * colour.
 */
interface Look {
  ground: [string, string];
  skin: string;
  hair: string;
  shirt: string;
  /** Drawn behind and before the head. */
  back?: string;
  front: string;
  /**
   * Finished markup, put on top of everything else.
   */
  extra?: string;
}

/**
 * The head reaches from 126 to 274 across and from 86 to 266 down, and hair has to fit around
 * that. Front hair comes before eyes and mouth, so a beard can be part of it, as with person_omar,
 * without covering them.
 */
const portrait = ({ ground, skin, hair, shirt, back = '', front, extra = '' }: Look): string =>
  svg(
    400,
    400,
    sky(400, 400, ...ground),
    path(back, hair),
    path('M50 400q0-110 110-118h80q110 8 110 118z', shirt),
    path('M166 240h68v44q-34 38-68 0z', skin),
    path('M166 262q34 30 68 0v14q-34 30-68 6z', '#000', 'opacity=".08"'),
    path('M126 170q0-84 74-84t74 84q0 96-74 96t-74-96z', skin),
    path(front, hair),
    disc(172, 182, 7, '#33261F'),
    disc(228, 182, 7, '#33261F'),
    line('M178 216q22 22 44 0', '#A5524A', 6),
    disc(152, 208, 13, '#E8806A', 0.3),
    disc(248, 208, 13, '#E8806A', 0.3),
    extra,
  );

/**
 * Made for the eyes at 172 and 228 in portrait; if those move, these must follow.
 */
const glasses =
  '<g fill="none" stroke="#35476B" stroke-width="6"><circle cx="170" cy="182" r="25"/><circle cx="230" cy="182" r="25"/><path d="M195 180q5-5 10 0"/></g>';

/**
 * person_norim goes without portrait, as it has no face: a disc and a white shape on the same
 * canvas.
 */
export const portraits: Record<string, string> = {
  person_maya: portrait({
    ground: ['#FCE6CC', '#F7C9A6'],
    skin: '#F2C39D',
    hair: '#5B3B2C',
    shirt: '#53A5DB',
    back: 'M104 190q-10-130 96-130t96 130v140H104z',
    front: 'M122 186q-6-112 78-112t78 112q-16-58-56-66-60 12-100 66z',
  }),
  person_theo: portrait({
    ground: ['#D5E9F6', '#93C7E8'],
    skin: '#E0AC84',
    hair: '#2E2A2B',
    shirt: '#F6B63A',
    front: 'M118 172q-10-106 84-106t80 106q-8-34-26-50-60 16-110-6-20 18-28 56z',
  }),
  person_aiko: portrait({
    ground: ['#F9DDE4', '#EE9CB0'],
    skin: '#F7D3B2',
    hair: '#232838',
    shirt: '#fff',
    back: 'M108 200q-12-138 92-138t92 138v80q-92 30-184 0z',
    front: 'M120 180q-4-110 80-110t80 110q-4-32-18-44H140q-16 14-20 44z',
  }),
  person_samuel: portrait({
    ground: ['#DDEFD9', '#8FC49B'],
    skin: '#8D5B3E',
    hair: '#221A18',
    shirt: '#EA8655',
    front: 'M122 168q-12-104 78-104t78 104q-8-44-38-52-40-10-80 0-30 8-38 52z',
    extra: glasses,
  }),
  person_lena: portrait({
    ground: ['#E6E2F6', '#A99BD8'],
    skin: '#F7CDB0',
    hair: '#D98F3F',
    shirt: '#33A06A',
    back: 'M150 70a50 46 0 1 1 100 0z',
    front: 'M120 182q-8-116 80-116t80 116q-12-60-80-74-68 14-80 74z',
  }),
  person_omar: portrait({
    ground: ['#FFF0CC', '#FFC04A'],
    skin: '#C48A62',
    hair: '#3A2A22',
    shirt: '#35607F',
    front:
      'M120 170q-8-104 80-104t80 104q-10-40-30-52H150q-20 12-30 52zM126 196q4 92 74 92t74-92q-14 34-40 36-34-14-68 0-26-2-40-36z',
  }),
  person_norim: svg(
    400,
    400,
    sky(400, 400, '#53A5DB', '#3E8FC6'),
    disc(248, 166, 74, '#FFC04A'),
    path(
      'M74 148a28 28 0 0 1 28-28h54a28 28 0 0 1 22 11l24 30a28 28 0 0 0 22 11h74a28 28 0 0 1 28 28v74a28 28 0 0 1-28 28H102a28 28 0 0 1-28-28z',
      '#fff',
    ),
  ),
};
