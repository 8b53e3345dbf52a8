/*
 * Draws the seed's pictures of places, things and people as SVG text on one fixed canvas. Each
 * function hands its parts to picture from back to front, since in SVG what comes later covers
 * what came before. Much relies on this: feet, joints and lower edges are hidden under the next
 * part. Helpers return markup to be reused, either for a given point or around the origin, for at
 * to move and scale. All functions run once when the module is loaded, and scenes holds their
 * results.
 */
import { random } from '@/kit/rules/randomNumbers';
import { at, box, cloud, disc, firs, ground, hills, line, path, peak, sky, stars, sun, svg } from './shapes';

/**
 * The numbers in the functions below are units of this canvas, unlike the shares used for
 * landscapes. Another size would mean redrawing them.
 */
const [W, H] = [1200, 800];
const picture = (...parts: string[]) => svg(W, H, ...parts);

/** A wall and a table, with daylight from the upper right. */
const table = (wall: string, light: string, top: string) =>
  sky(W, H, wall, light) +
  disc(930, 190, 300, '#fff', 0.25) +
  disc(930, 190, 190, '#fff', 0.25) +
  box(0, 610, W, 190, top);

/**
 * Three curls, 46 apart, with x and y at the foot of the leftmost. Each bends left, then right,
 * and ends 96 higher straight above its foot.
 */
const steam = (x: number, y: number) =>
  [0, 46, 92].map((dx) => line(`M${x + dx} ${y}c-26-34 26-60 0-96`, '#fff', 9, 'opacity=".65"')).join('');

/**
 * The point given is the foot of the stem, so the blossom sits at y less height. One petal is
 * drawn upright and repeated in turns of 72 degrees around that centre, reaching 1.5 times size
 * from it. The disc comes last, to cover where the petals meet.
 */
const flower = (x: number, y: number, height: number, color: string, size = 34) =>
  line(`M${x} ${y}q${size * 0.3} ${-height / 2} 0 ${-height}`, '#4E9468', 9) +
  path(
    `M${x + 4} ${y - height * 0.4}q${size * 1.6} ${-size * 1.4} ${size * 2} ${-size * 0.2}q${-size * 0.8} ${size} ${-size * 2} ${size * 0.2}z`,
    '#6DB384',
  ) +
  [0, 72, 144, 216, 288]
    .map(
      (turn) =>
        `<ellipse cx="${x}" cy="${y - height - size * 0.75}" rx="${size * 0.48}" ry="${size * 0.75}" fill="${color}" transform="rotate(${turn} ${x} ${y - height})"/>`,
    )
    .join('') +
  disc(x, y - height, size * 0.4, '#FFC04A');

/**
 * A lying book with x and y at its upper left. The pale strip of pages is set in by 8 at top and
 * bottom, so that the cover sticks out around it.
 */
const book = (x: number, y: number, width: number, height: number, color: string) =>
  box(x, y, width, height, color, 8) +
  box(x + width - 26, y + 8, 26, height - 16, '#FFF8EC') +
  box(x + 34, y, 12, height, '#fff', 0, 'opacity=".45"');

const beach = () => {
  // One leaf from the origin to the right, turned six times into a crown. The origin is where they
  // meet, and at puts it on the end of the trunk.
  const palm = [-150, -115, -75, -35, 5, 35]
    .map((turn) => `<path d="M0 0q90-70 190 0q-100-22-190 0z" fill="#3F8F6B" transform="rotate(${turn})"/>`)
    .join('');
  // The water begins at 430 although the sky reaches to 460, so no gap can open at the horizon.
  // Foam and sand are the same hills with the same seed, 20 apart, which leaves a white edge along
  // the shore. The sunshade and its stripe turn around one point, 870 by 690, and must keep the
  // same angle.
  return picture(
    sky(W, 460, '#9ED8F1', '#E8F6FB'),
    sun(880, 190, 62),
    cloud(250, 120, 1.3),
    `<g transform="translate(0 430)">${sky(W, 370, '#5DB8D6', '#A5DFE6')}</g>`,
    hills(W, H, { y: 620, swing: 40, seed: 8, fill: '#fff', waves: 1.3 }),
    hills(W, H, { y: 640, swing: 40, seed: 8, fill: '#FCE0B4', waves: 1.3 }),
    line('M240 660q30-150-20-290', '#A9744F', 26),
    at(218, 372, 1.15, palm),
    path('M760 690a110 110 0 0 1 220 0z', '#EA8655', 'transform="rotate(-14 870 690)"'),
    path('M825 690a46 110 0 0 1 92 0z', '#fff', 'transform="rotate(-14 870 690)"'),
    line('M872 690l22 80', '#8A5A3C', 9),
  );
};

const city = () => {
  // Shared by the towers, one number for each window. Making one tower larger therefore changes
  // which windows are lit in those after it.
  const next = random(17);
  const tower = (x: number, width: number, height: number, fill: string, light: string) => {
    const windows: string[] = [];
    // Leaves a margin on both sides: the tower at 90 with a width of 170 gets columns at 108, 140,
    // 172 and 204. Being 330 high, it has rows from 414 to 654, thus 28 windows.
    for (let wx = x + 18; wx < x + width - 24; wx += 32)
      for (let wy = 720 - height + 24; wy < 690; wy += 40)
        windows.push(box(wx, wy, 16, 22, next() > 0.45 ? light : '#fff', 3, 'opacity=".75"'));
    // Windows have to follow the wall, or it would cover them.
    return box(x, 720 - height, width, height, fill, 6) + windows.join('');
  };
  // The pale houses behind get uneven tops from the remainder: 330, 397, 334, 401, 338 and 405.
  // Towers reach down to 720, and the green from 700 on covers their feet.
  return picture(
    sky(W, H, '#BFDDF1', '#FDE9D0'),
    sun(840, 250, 60),
    cloud(140, 110, 1.2),
    ...[40, 210, 400, 600, 790, 960].map((x, i) => box(x, 330 + ((i * 67) % 130), 150, 400, '#B7CFE2', 6)),
    tower(90, 170, 330, '#7FAECB', '#FFE0A0'),
    tower(290, 130, 450, '#53A5DB', '#FFE9B8'),
    tower(450, 190, 260, '#E7A27C', '#FFF2CE'),
    tower(670, 150, 390, '#5D87AA', '#FFE0A0'),
    tower(850, 210, 290, '#86B4D3', '#FFE9B8'),
    box(0, 700, W, 100, '#6FA487'),
    ...[60, 270, 620, 830, 1100].map((x) => box(x - 5, 690, 10, 40, '#8A5A3C') + disc(x, 665, 42, '#4E9468')),
  );
};

/**
 * The handle goes before the cup, whose side hides both of its ends. The two ellipses of rim and
 * coffee follow the cup, to close its straight upper edge, and the milk lies on them. Steam starts
 * at 370, some way above the rim at 420.
 */
const coffee = () =>
  picture(
    table('#F6E4CF', '#FBF2E4', '#C98F66'),
    ground(580, 690, 280),
    `<ellipse cx="570" cy="672" rx="250" ry="34" fill="#fff"/><ellipse cx="570" cy="666" rx="200" ry="22" fill="#E4EDF4"/>`,
    line('M735 470q120-10 105 75t-135 60', '#fff', 34),
    path('M390 420h370v90q0 150-130 150h-110q-130 0-130-150z', '#fff'),
    path('M640 420h120v90q0 150-130 150h-40q90-40 50-240z', '#DCE8F0'),
    `<ellipse cx="575" cy="420" rx="185" ry="34" fill="#E9F1F6"/><ellipse cx="575" cy="424" rx="160" ry="25" fill="#8A5A3C"/>`,
    path('M575 444c-60-14-52-34-28-32q18 2 28 12 10-10 28-12c24-2 32 18-28 32z', '#F6E4CF'),
    steam(530, 370),
    at(
      160,
      560,
      1,
      box(0, 0, 150, 100, '#53A5DB', 12),
      path('M20 0q55-90 110 0z', '#6DB384'),
      disc(75, -40, 20, '#FFC04A'),
    ),
  );

/**
 * The pile is built from below, and each book ends where the one beneath begins: 466 and 74 make
 * 540, then 80 more make 620. A changed height has to be passed on to those above. The open book's
 * halves mirror each other around its spine at x = 540.
 */
const books = () =>
  picture(
    table('#DCEDF8', '#F3F8FB', '#D9B48C'),
    ground(560, 712, 330),
    book(330, 620, 460, 86, '#53A5DB'),
    book(370, 540, 400, 80, '#EA8655'),
    book(320, 466, 430, 74, '#33A06A'),
    path('M540 440c-80-54-190-50-250-20v-130c70-30 170-30 250 24z', '#FFF8EC'),
    path('M540 440c80-54 190-50 250-20v-130c-70-30-170-30-250 24z', '#fff'),
    ...[0, 1, 2].map((i) => line(`M330 ${318 + i * 30}q90-20 170 16M580 ${334 + i * 30}q80-36 170-16`, '#C9D6DF', 7)),
    at(
      900,
      610,
      1,
      box(-40, -90, 80, 100, '#7FAECB', 12),
      line('M-14-90l-20-110M6-90l6-130M22-90l26-100', '#F6B63A', 12),
    ),
  );

/**
 * The runner is made of thick bent lines, without joints that hold them together. Both legs start
 * at the hip, 650 by 470, and the shoes where the legs end, at 690 by 672 and 462 by 596. Whoever
 * moves a limb has to move what is attached to it. The dashed line repeats the curve of the track
 * 52 lower.
 */
const running = () =>
  picture(
    sky(W, H, '#CFE8F6', '#FDF0DC'),
    sun(300, 230, 60),
    hills(W, H, { y: 470, swing: 50, seed: 3, fill: '#BFDCC4' }),
    hills(W, H, { y: 560, swing: 36, seed: 9, fill: '#8FC49B' }),
    path('M0 700q600-110 1200-20v120H0z', '#E7A27C'),
    line('M0 752q600-110 1200-20', '#fff', 7, 'stroke-dasharray="46 34" opacity=".8"'),
    line('M650 470l-70 100-120 26', '#35476B', 40),
    line('M650 470l74 84-34 118', '#4A6090', 40),
    line('M690 672l50 10M462 596l-16-44', '#EA8655', 30),
    line('M668 460l34-136', '#53A5DB', 72),
    line('M700 330l-84 40-46-66', '#F2B994', 26),
    line('M706 330l64 76 74-34', '#F7C9A6', 26),
    disc(730, 226, 50, '#F7C9A6'),
    path('M682 226a50 50 0 0 1 92-28q-40 20-60 6-10 24-32 22z', '#5B3B2C'),
  );

/**
 * Everything about the figure is centred on x = 600, with arms that mirror each other, and the sun
 * stands right behind the head. The hair uses the head's own circle, radius 54 around 600 by 366,
 * so both must change together. The neck comes before the head, which covers its upper end.
 */
const meditation = () =>
  picture(
    sky(W, H, '#F9E3D3', '#FDF3E6', '#E6F2FA'),
    sun(600, 330, 150, '#FFD58A', '#FFEBCB'),
    hills(W, H, { y: 600, swing: 40, seed: 12, fill: '#D5E9F6' }),
    hills(W, H, { y: 670, swing: 26, seed: 15, fill: '#B7D9EF' }),
    ground(600, 712, 270),
    line('M420 678q180-64 360 0', '#35476B', 58),
    line('M440 690h320', '#4A6090', 50),
    path('M530 640q-14-190 70-200 84 10 70 200z', '#33A06A'),
    line('M540 480q-80 80-96 170M660 480q80 80 96 170', '#F2B994', 28),
    box(582, 396, 36, 60, '#F2B994', 14),
    disc(600, 366, 54, '#F7C9A6'),
    path('M546 366a54 54 0 0 1 108 0q-26-30-54-30t-54 30z', '#5B3B2C'),
    disc(600, 302, 24, '#5B3B2C'),
  );

/**
 * The salad is drawn before the bowl, which cuts it off below: the large tomato reaches down to
 * 444, the bowl begins at 430. The rim from 420 to 446 then hides that seam. In the same way the
 * head of the fork covers the end of its handle.
 */
const food = () =>
  picture(
    table('#E2F1E6', '#F6FAF2', '#EBCFA8'),
    ground(600, 716, 300),
    path('M410 430c10-90 110-120 150-60 30-80 160-70 170 10 70-20 110 10 100 60z', '#57A06F'),
    path('M480 440q-30-110 70-120 20 70-10 120z', '#8FC49B'),
    disc(640, 398, 46, '#E25C4A'),
    disc(724, 416, 38, '#E25C4A'),
    disc(560, 406, 40, '#FFF8EC'),
    disc(560, 406, 20, '#FFC04A'),
    path('M330 430h540q0 200-170 250h-200q-170-50-170-250z', '#fff'),
    path('M700 430h170q0 200-170 250h-70q100-70 70-250z', '#E1ECF2'),
    box(330, 420, 540, 26, '#F3F8FB', 13),
    box(490, 676, 220, 26, '#DCE8F0', 8),
    line('M960 690V420', '#A7B7C4', 18),
    path('M930 330h14v80h10v-80h12v80h10v-80h14v110q-30 30-60 0z', '#A7B7C4'),
  );

const balloon = () => {
  // Drawn around the origin, from -164 at the top to 224 under the basket, so that at can scale it
  // without shifting it. The stripe has the height of the envelope but is narrower, and follows it
  // in order to lie on top.
  const one = (color: string, stripe: string) =>
    path('M-120-40a120 124 0 0 1 240 0c0 84-64 130-90 176h-60c-26-46-90-92-90-176z', color) +
    path('M-46-40a46 124 0 0 1 92 0c0 84-20 130-30 176h-32c-10-46-30-92-30-176z', stripe) +
    line('M-26 140l6 44M26 140l-6 44', '#8A5A3C', 5) +
    box(-28, 182, 56, 42, '#B57B4E', 8);
  // Size alone tells the distance: at 1.35 a balloon is about 524 high, at 0.42 about 163.
  return picture(
    sky(W, H, '#9ED2F0', '#DDF0FA', '#FDF0DC'),
    cloud(100, 180, 1.6),
    cloud(880, 420, 1.3),
    hills(W, H, { y: 650, swing: 50, seed: 5, fill: '#BFDCC4' }),
    hills(W, H, { y: 720, swing: 40, seed: 6, fill: '#8FC49B' }),
    at(470, 300, 1.35, one('#EA8655', '#FFD58A')),
    at(880, 200, 0.6, one('#53A5DB', '#DCEDF8')),
    at(200, 440, 0.42, one('#33A06A', '#DDEFD9')),
  );
};

/**
 * The screen is set into the dark case by 20 on each side, so both boxes have to change together.
 * On it are three cards, 82 apart, with bars of 150, 126 and 102, so that they look like different
 * texts. The keyboard widens towards the viewer to 688, exactly the width of the edge below it.
 */
const desk = () =>
  picture(
    table('#E6F2FA', '#F8FAFB', '#D9B48C'),
    ground(600, 690, 330),
    box(330, 260, 520, 330, '#35476B', 20),
    box(350, 280, 480, 290, '#F8F8FA', 8),
    box(350, 280, 130, 290, '#DCEDF8', 8),
    ...[0, 1, 2, 3].map((i) => box(370, 310 + i * 44, 90, 14, '#93C7E8', 7)),
    ...['#EA8655', '#33B864', '#53A5DB'].map(
      (fill, i) =>
        box(510, 306 + i * 82, 290, 62, '#fff', 10) +
        box(510, 306 + i * 82, 10, 62, fill, 5) +
        box(540, 330 + i * 82, 150 - i * 24, 14, '#B4B9C6', 7),
    ),
    path('M290 590h600l44 52H246z', '#C6D0DA'),
    box(246, 640, 688, 20, '#A7B7C4', 10),
    at(
      1030,
      590,
      1,
      box(-44, -70, 88, 130, '#fff', 14),
      path('M0-70q-90-60-70-150 70 40 70 150 0-110 74-170 20 100-74 170z', '#57A06F'),
    ),
    at(
      150,
      560,
      1,
      path('M-46 0h92v70q0 30-46 30t-46-30z', '#EA8655'),
      line('M50 14q40 0 30 34t-40 20', '#EA8655', 14),
    ),
  );

/**
 * Rows of flowers give x, height, colour and size. As they mix numbers with strings, the compiler
 * takes each value for either of the two, and Number and String settle that without changing
 * anything. The flowers stand at 730, and the last hill is drawn after them so that they grow out
 * of the grass and not in front of it.
 */
const garden = () =>
  picture(
    sky(W, H, '#BFE3F5', '#F4FAF3'),
    sun(980, 170, 60),
    cloud(180, 110, 1.2),
    hills(W, H, { y: 520, swing: 36, seed: 31, fill: '#BFDCC4' }),
    ...Array.from({ length: 9 }, (_, i) => box(30 + i * 132, 430, 62, 220, '#fff', 14)),
    box(0, 480, W, 26, '#F3F3F0'),
    box(0, 580, W, 26, '#F3F3F0'),
    hills(W, H, { y: 670, swing: 18, seed: 33, fill: '#78B887', waves: 3 }),
    ...[
      [130, 200, '#E2739A', 40],
      [290, 260, '#fff', 44],
      [450, 180, '#EA8655', 36],
      [620, 290, '#8C7BD0', 48],
      [790, 200, '#E2739A', 40],
      [950, 250, '#fff', 42],
      [1090, 170, '#EA8655', 36],
    ].map(([x, height, color, size]) => flower(Number(x), 730, Number(height), String(color), Number(size))),
    hills(W, H, { y: 740, swing: 12, seed: 36, fill: '#57A06F', waves: 3 }),
  );

/**
 * The group that turns the guitar is opened and closed by parts of their own. What stands between
 * them is tilted by 24 degrees, and both must stay, in this order, or the markup breaks. Within it
 * the body covers the lower end of the neck, and the strings come last, running down to the
 * bridge. The notes stand outside the group and so remain upright.
 */
const guitar = () =>
  picture(
    table('#F4DECB', '#FBF0E2', '#B57B4E'),
    ground(560, 720, 260),
    `<g transform="rotate(24 600 420)">`,
    box(578, 20, 44, 330, '#6B4431', 8),
    box(566, -20, 68, 70, '#4E3023', 12),
    path(
      'M600 300c110 0 130 70 112 120-14 40 52 60 52 140 0 90-80 130-164 130s-164-40-164-130c0-80 66-100 52-140-18-50 2-120 112-120z',
      '#E09A57',
    ),
    path(
      'M600 330c80 0 100 54 86 94-16 50 52 70 52 136 0 72-66 104-138 104s-138-32-138-104c0-66 68-86 52-136-14-40 6-94 86-94z',
      '#EDB271',
    ),
    disc(600, 470, 44, '#4E3023'),
    box(540, 590, 120, 18, '#4E3023', 6),
    ...[0, 1, 2, 3].map((i) => line(`M${585 + i * 10} 0V594`, '#FFF2DC', 2.5)),
    '</g>',
    at(930, 300, 1.5, disc(0, 80, 20, '#53A5DB'), line('M18 80V0l60-16v70', '#53A5DB', 8), disc(60, 54, 20, '#53A5DB')),
    at(190, 200, 1.1, disc(0, 80, 20, '#EA8655'), line('M18 80V0', '#EA8655', 8)),
  );

/**
 * The chimney is drawn before the roof, which hides its foot in the slope. Wall and roof have a
 * darker part on the right as their shaded side. The bars of a window cross in its middle, 40
 * across and 42 down from its corner. The path to the door starts as wide as the door, 110, and
 * widens to 290 at the lower edge.
 */
const house = () =>
  picture(
    sky(W, H, '#BFE0F3', '#FDF1DE'),
    sun(220, 200, 58),
    cloud(820, 120, 1.4),
    hills(W, H, { y: 560, swing: 46, seed: 24, fill: '#BFDCC4' }),
    hills(W, H, { y: 660, swing: 26, seed: 27, fill: '#8FC49B' }),
    box(760, 250, 56, 120, '#B36B52'),
    box(400, 400, 440, 290, '#FFF8EC'),
    box(700, 400, 140, 290, '#F0E4D2'),
    path('M340 420l280-210 280 210z', '#EA8655'),
    path('M620 210l280 210H700z', '#D0714A'),
    box(570, 520, 110, 170, '#53A5DB', 10),
    disc(660, 608, 7, '#fff'),
    ...[440, 730].map((x) => box(x, 470, 80, 84, '#A9D2ED', 8) + line(`M${x + 40} 470v84M${x} 512h80`, '#fff', 7)),
    path('M570 690h110l90 110H480z', '#F3DFC0'),
    ...[180, 1010].map(
      (x) => box(x - 10, 590, 20, 110, '#8A5A3C') + disc(x, 540, 84, '#4E9468') + disc(x + 30, 510, 52, '#6DB384'),
    ),
  );

/**
 * The legs come before the body, which hides their upper ends. The coin hangs above the slot with
 * nearly the same middle, 586 and 585. In the pile at the right, coins are 26 high and 30 apart,
 * which leaves thin gaps, and they take turns in two tones.
 */
const savings = () =>
  picture(
    table('#E6F2FA', '#FBF5EA', '#D9B48C'),
    ground(560, 716, 290),
    ...[440, 640].map((x) => box(x, 620, 62, 92, '#D97A92', 18)),
    `<ellipse cx="560" cy="520" rx="230" ry="170" fill="#EE9CB0"/><ellipse cx="600" cy="460" rx="150" ry="80" fill="#F5B6C5"/>`,
    path('M390 380q-30-80 10-100 60 20 80 60z', '#D97A92'),
    `<ellipse cx="350" cy="530" rx="46" ry="58" fill="#D97A92"/>`,
    disc(338, 520, 8, '#8F4459'),
    disc(338, 546, 8, '#8F4459'),
    disc(424, 460, 12, '#5B2B3A'),
    line('M786 500q60-40 40 20t30 10', '#D97A92', 14),
    box(530, 358, 110, 14, '#8F4459', 7),
    disc(586, 260, 56, '#FFC04A'),
    disc(586, 260, 40, '#FFD889'),
    box(580, 236, 12, 48, '#E09A2D', 5),
    ...[0, 1, 2, 3].map((i) => box(900, 680 - i * 30, 150, 26, i % 2 ? '#FFD889' : '#FFC04A', 13)),
  );

/**
 * Three faces of the tent share the top at 490 by 400: the whole in yellow, the darker side and
 * the pale front over it. To move the tent, all of them and the opening have to move. The faint
 * disc is the glow of the fire; it follows the hills to light them up, but comes before logs and
 * flames.
 */
const camping = () =>
  picture(
    sky(W, H, '#16234A', '#345487', '#7F86A8'),
    stars(W, 420, 90, 77),
    disc(980, 150, 46, '#F6EFD8'),
    firs(W, 590, 30, 210, 15, 45, '#1F3A5C'),
    hills(W, H, { y: 610, swing: 20, seed: 48, fill: '#22466A' }),
    hills(W, H, { y: 690, swing: 16, seed: 49, fill: '#183452' }),
    path('M280 690l210-290 210 290z', '#F6B63A'),
    path('M490 400l210 290H560z', '#D98F24'),
    path('M490 400l70 290H420z', '#FFE3A3'),
    path('M490 470l40 220h-80z', '#8A5A3C'),
    disc(880, 660, 130, '#FFC04A', 0.16),
    line('M820 710l120-26M820 684l120 26', '#8A5A3C', 20),
    path('M880 560q70 70 40 110-14 26-40 26t-40-26q-20-30 10-60 4 20 16 20 20-20 14-70z', '#EA8655'),
    path('M882 620q34 36 18 58-8 12-20 12t-20-12q-8-20 8-30 14-6 14-28z', '#FFD058'),
  );

/**
 * From far to near, trees grow from 200 to 310 while their number falls from 22 to 12. The hill
 * after each row has its colour and covers the feet. The large firs frame the path: two within the
 * first 300 units, two in a strip of 330 that is moved to the right edge.
 */
const forest = () =>
  picture(
    sky(W, H, '#E3F0E4', '#F9F4DF'),
    sun(600, 250, 70, '#FFE0A0', '#FFF0CC'),
    ...[
      ['#BAD6C3', 470, 200, 22],
      ['#8FBFA2', 560, 250, 17],
      ['#5E9C7E', 660, 310, 12],
    ].map(
      ([fill, y, size, count], i) =>
        firs(W, Number(y), 24, Number(size), Number(count), 60 + i, String(fill)) +
        hills(W, H, { y: Number(y) - 14, swing: 14, seed: 64 + i, fill: String(fill) }),
    ),
    path('M560 800q-60-70 60-110t-10-100q110 50 40 110t150 100z', '#F3DFB8'),
    firs(300, 790, 10, 420, 2, 71, '#3A7560'),
    at(880, 0, 1, firs(330, 800, 10, 400, 2, 72, '#3A7560')),
  );

/**
 * The shore is at 560: the peaks stand on it and the water fills the 240 below. The firs reach to
 * 566 and are cut off by the water, so they must come before it. The faint triangle is the
 * reflection of the middle peak, with its tip under the same x, 560. Rower and oar follow the
 * hull, being drawn over it.
 */
const lake = () =>
  picture(
    sky(W, H, '#A9D5F0', '#E4F2FA', '#FDF0DD'),
    sun(230, 180, 52),
    cloud(820, 90, 1.1),
    peak(960, 560, 620, 330, '#A5C4DA', '#86AAC6'),
    peak(560, 560, 760, 450, '#7FA5C3', '#5D87AA'),
    peak(180, 560, 520, 260, '#A5C4DA', '#86AAC6'),
    firs(W, 566, 14, 84, 30, 63, '#477E68'),
    `<g transform="translate(0 560)">${sky(W, 240, '#9CCBE6', '#5FA6D0')}</g>`,
    path('M330 560l230 190 230-190z', '#4E93BE', 'opacity=".3"'),
    path('M700 660h200l-34 40H734z', '#B57B4E'),
    line('M800 640l-90 60', '#8A5A3C', 8),
    path('M780 660v-50q20-20 40 0v50z', '#EA8655'),
    disc(800, 588, 20, '#F7C9A6'),
  );

/**
 * Hills become darker towards the front. The feet end at 716 and 720, about where the dark ground
 * begins at that place; since it is curved, moving the figure sideways means fitting its height
 * anew. The hand ends on the stick, near 886 by 514, so arm and stick belong together.
 */
const hiking = () =>
  picture(
    sky(W, H, '#FAC896', '#FCDDAF', '#FBE9CF'),
    sun(370, 210, 92, '#FFC04A', '#FFE6B0'),
    hills(W, H, { y: 380, swing: 92, seed: 21, fill: '#DFA08E' }),
    hills(W, H, { y: 520, swing: 80, seed: 8, fill: '#C08793' }),
    hills(W, H, { y: 640, swing: 60, seed: 30, fill: '#A87189' }),
    path('M0 742q330-84 640-40t560-30v128H0z', '#5A4A70'),
    line('M0 800q260-90 560-76', '#8A6E8C', 10, 'stroke-dasharray="2 26"'),
    // Somebody with a rucksack and a stick
    line('M790 580l-26 70-40 66M792 580l34 64 6 76', '#2B2947', 25),
    line('M724 716h24M832 720h24', '#2B2947', 18),
    box(752, 432, 74, 158, '#2B2947', 32),
    box(706, 446, 58, 104, '#EA8655', 22),
    box(712, 426, 46, 26, '#F6B63A', 13),
    line('M806 476l46 50 34-12', '#2B2947', 22),
    line('M884 500l32 222', '#6B4431', 8),
    disc(796, 392, 34, '#F2B994'),
    path('M756 386q4-44 44-44 36 0 40 36l22 6q-46 12-106 2z', '#E25C4A'),
  );

/**
 * Smoke and chimney come first, so that wall and roof hide the chimney's foot. The thick dark line
 * is the edge of the roof and juts out beyond the walls by 38 on either side, measured at its
 * middle. Planks are drawn before windows and door, which would otherwise have stripes across
 * them.
 */
const hut = () =>
  picture(
    sky(W, H, '#A4D4EF', '#D3EAF6'),
    cloud(130, 120, 1.3),
    peak(300, 620, 760, 440, '#AFC3DA', '#98AFCA'),
    peak(860, 620, 700, 360, '#9FB6D0', '#8AA3C0'),
    hills(W, H, { y: 560, swing: 40, seed: 14, fill: '#9BC57A' }),
    hills(W, H, { y: 650, swing: 34, seed: 19, fill: '#79AC5B' }),
    box(800, 330, 44, 110, '#6A4A3C', 4),
    line('M822 310q-26-34 6-60t-4-66', '#fff', 16, 'opacity=".6"'),
    box(470, 450, 400, 210, '#A2683F', 4),
    ...[0, 1, 2, 3].map((i) => line(`M476 ${490 + i * 42}h388`, '#8A5634', 5)),
    path('M470 452l200-152 200 152z', '#B47A4D'),
    line('M432 470l238-184 238 184', '#4A3634', 30),
    ...[510, 756].map((x) => box(x, 508, 76, 66, '#FFD983', 6) + line(`M${x + 38} 508v66M${x} 541h76`, '#6A4331', 7)),
    box(632, 520, 78, 140, '#4E3023', 6),
    disc(694, 594, 6, '#FFC04A'),
    path('M634 660h76q50 70 170 140H560q90-70 74-140z', '#E6D6B0'),
    line('M390 690V500', '#6A4A3C', 12),
    path('M396 500h96l-26 30 26 30h-96z', '#CC516D'),
    ...[160, 1030, 1110].map((x, i) => firs(x, 690 + i * 14, 4, 210, 1, 80 + i, '#477E58')),
  );

/**
 * Things stand on boards at 330 and 570. Books are given by height and placed at 330 less that, so
 * the one of 150 begins at 180. Boxes start at 434 and are 136 high, which ends at 570; their lids
 * jut out by 8 on both sides. The colours are looked up by an index from 0 to 2, so the fallback
 * is there for the compiler alone.
 */
const shelf = () =>
  picture(
    sky(W, H, '#F4EBDD', '#FBF6EE'),
    disc(250, 200, 260, '#fff', 0.4),
    ...[330, 570].map(
      (y) => box(180, y, 840, 26, '#C98F66', 6) + path(`M240 ${y + 26}h24l-24 46zM960 ${y + 26}h-24l24 46z`, '#A9744F'),
    ),
    // Above: books, a plant and a clock
    ...[
      [230, 150, 44, '#53A5DB'],
      [280, 176, 36, '#EA8655'],
      [322, 140, 50, '#33A06A'],
      [378, 166, 34, '#F6B63A'],
    ].map(([x, height, width, fill]) =>
      box(Number(x), 330 - Number(height), Number(width), Number(height), String(fill), 5),
    ),
    disc(620, 262, 64, '#fff') + disc(620, 262, 52, '#E6F2FA') + line('M620 262v-34M620 262l24 14', '#35476B', 8),
    path('M810 250h110l-14 80h-82z', '#EA8655'),
    path('M865 254q-96-30-92-116 82 14 92 116 4-126 96-140 14 100-96 140z', '#57A06F'),
    // Below: boxes with labels
    ...[230, 480, 730].map(
      (x, i) =>
        box(x, 434, 220, 136, ['#B7D9EF', '#F7C9A6', '#BFDCC4'][i] ?? '', 12) +
        box(x - 8, 420, 236, 34, ['#93C7E8', '#EFB189', '#9CC9A6'][i] ?? '', 10) +
        box(x + 66, 482, 88, 40, '#fff', 8) +
        line(`M${x + 84} 502h52`, '#B4B9C6', 7),
    ),
    box(0, 740, W, 60, '#E4CDB2'),
    ground(600, 744, 300),
    path('M470 640h260l-24 104H494z', '#E9DCC8'),
    line('M520 640q80-70 160 0', '#C9B497', 14),
    path('M492 640q60-44 108-10 60-46 108 10z', '#93C7E8'),
  );

/** For the picture search and the covers of templates. */
const talk = () => {
  // Around the origin, with the head 60 below it. The shirt goes down to 330 and has no lower edge
  // worth seeing: something must cover it.
  const person = (skin: string, hair: string, shirt: string, sleeve: string) =>
    path('M-130 330v-70q0-110 130-110t130 110v70z', shirt) +
    path('M40 152q90 20 90 108v70h-64v-70q0-80-26-108z', sleeve) +
    box(-20, 100, 40, 70, skin, 16) +
    disc(0, 60, 66, skin) +
    path('M-68 62a68 68 0 0 1 136 0q-34-44-68-44t-68 44z', hair);
  // The tail points down to the left. Further markup lies on the bubble in its own coordinates.
  const bubble = (fill: string, ...words: string[]) =>
    path('M30 0h220q30 0 30 30v90q0 30-30 30H120l-60 54 8-54H30q-30 0-30-30V30Q0 0 30 0z', fill) + words.join('');
  // Both people reach to 630, so the table top is drawn once more from 610 on, in the colour
  // already given to table, and they sit behind it. The second bubble is mirrored to point to the
  // other person. Whatever was inside would be mirrored and scaled too, so the heart is laid over
  // it from outside, at the bubble's middle near x = 756.
  return picture(
    table('#FBEBDD', '#FDF6EC', '#C98F66'),
    at(340, 300, 1, person('#F7C9A6', '#5B3B2C', '#53A5DB', '#4392C6')),
    at(860, 300, 1, person('#B97C56', '#2E2A3B', '#33A06A', '#2B8A5B'), disc(0, -18, 30, '#2E2A3B')),
    at(330, 96, 0.86, bubble('#fff', line('M44 50h180M44 84h120', '#93C7E8', 16))),
    `<g transform="translate(876 60) scale(-0.86 0.86)">${bubble('#FFE0B0')}</g>`,
    path('M756 166c-66-36-52-84-20-78q14 3 20 16 6-13 20-16c32-6 46 42-20 78z', '#EA8655'),
    box(0, 610, W, 190, '#C98F66'),
    ...[
      [420, '#EA8655'],
      [730, '#fff'],
    ].map(([x, fill]) =>
      at(
        Number(x),
        620,
        1,
        ground(40, 84, 80),
        line('M82 20q44 0 34 30t-44 18', `${fill}`, 14),
        path('M-6 0h92v52q0 32-34 32h-24q-34 0-34-32z', `${fill}`),
        `<ellipse cx="40" cy="0" rx="46" ry="9" fill="#8A5A3C"/>`,
      ),
    ),
  );
};

const vegetables = () => {
  // The three leaves come first and the root covers where they start. Only its top is drawn, since
  // the planter hides the rest.
  const carrot = (x: number) =>
    [-24, 0, 24].map((lean) => line(`M${x} 560q${lean * 0.4}-50 ${lean * 1.6}-96`, '#57A06F', 13)).join('') +
    path(`M${x - 34} 552q34-26 68 0l-6 34h-56z`, '#EA8655');
  // Two outlines of the same form, the inner one smaller and paler. Both end at 574, below the
  // planter's upper edge at 566.
  const lettuce = (x: number) =>
    path(`M${x - 92} 574q-22-74 40-84 12-50 52-50t52 50q62 10 40 84z`, '#8FC49B') +
    path(`M${x - 50} 574q-14-50 22-62 8-34 28-34t28 34q36 12 22 62z`, '#B9DDB4');
  const tomatoes = (x: number) =>
    line(`M${x} 574V270`, '#A9744F', 12) +
    [
      [-56, 330],
      [54, 376],
      [-60, 430],
      [56, 480],
    ]
      .map(([dx = 0, y = 0]) => {
        // The sign turns the leaf to the same side as its tomato. For -56 at 330 the leaf reaches
        // 96 to the left, and the tomato hangs 39 to the left at 360, just below it.
        const side = Math.sign(dx);
        return (
          path(`M${x} ${y}q${side * 30}-56 ${side * 96}-34q${-side * 20} 54 ${-side * 96} 34z`, '#4E9468') +
          disc(x + dx * 0.7, y + 30, 27, '#E25C4A')
        );
      })
      .join('');
  // The planter follows the vegetables, so they seem to grow out of it, and the grass from 690 on
  // covers its own lower edge at 696. The watering can is last, in front of everything.
  return picture(
    sky(W, H, '#BFE3F5', '#F4FAF3'),
    sun(220, 180, 56),
    cloud(820, 110, 1.3),
    hills(W, H, { y: 470, swing: 40, seed: 21, fill: '#BFDCC4' }),
    hills(W, H, { y: 560, swing: 24, seed: 4, fill: '#8FC49B' }),
    tomatoes(330),
    tomatoes(500),
    ...[640, 720, 800].map(carrot),
    lettuce(930),
    box(220, 566, 830, 130, '#B57B4E', 12),
    box(220, 566, 830, 26, '#6B4632', 12),
    ...[628, 664].map((y) => box(220, y, 830, 6, '#9A6540')),
    box(0, 690, W, 110, '#6DB384'),
    at(
      120,
      640,
      1,
      line('M-62 40q-50-70 10-92t96 26', '#4392C6', 14),
      path('M-50-20h110l12 120h-134z', '#53A5DB'),
      path('M62 24l88-60 18 14-100 92z', '#4392C6'),
      path('M138-46l44 34-10 14-46-34z', '#7FAECB'),
    ),
  );
};

/**
 * The names here are those under which drawings passes the pictures on, and they need not match
 * the functions: lake is stored as picture_mountains. A new function stays without effect until it
 * is called here.
 */
export const scenes: Record<string, string> = {
  picture_mountains: lake(),
  picture_beach: beach(),
  picture_forest: forest(),
  picture_city: city(),
  picture_coffee: coffee(),
  picture_books: books(),
  picture_running: running(),
  picture_meditation: meditation(),
  picture_food: food(),
  picture_balloon: balloon(),
  picture_desk: desk(),
  picture_garden: garden(),
  picture_guitar: guitar(),
  picture_house: house(),
  picture_savings: savings(),
  picture_camping: camping(),
  picture_hiking: hiking(),
  picture_hut: hut(),
  picture_shelf: shelf(),
  picture_talk: talk(),
  picture_vegetables: vegetables(),
};
