/** The icons of habits while the backend's own list can't be read. */
export const DEFAULT_ROUTINE_ICONS: readonly string[] = `
  car heart swimmer baby-carriage basketball-ball globe briefcase running passport dumbbell skiing skating
  biking hashtag camera bell poll bed broom palette hands-helping school graduation-cap walking utensils trophy
  book-open notes-medical eye kiss-beam grin-hearts desktop inbox plane birthday-cake music stethoscope ban
  calendar-alt trash-alt list-alt user-tie pray people-carry clock mug-hot tree sign-language lightbulb coffee
  glasses hand-sparkles capsules podcast envelope shower glass-whiskey paw cat dog toilet mountain mobile-alt
  microphone-alt record-vinyl users sun hiking hamburger compass smile money-bill-alt laptop-house newspaper
  tint child tooth shoe-prints tshirt socks pizza-slice pepper-hot apple android gifts shopping-basket
  shopping-bag glass-cheers gamepad guitar book american-sign-language-interpreting archway atom balance-scale
  beer bone bowling-ball brain bug brush btc business-time building carrot cash-register chalkboard chart-bar
  chess-knight church cloud comment cookie-bite cut credit-card directions dollar-sign donate drum egg fish
  flask frown gem gas-pump gavel hdd headphones-alt horse hot-tub image keyboard linux medal paint-brush peace
  phone-volume piggy-bank prescription pump-soap rocket shopping-cart smoking snowboarding star subway
  tachometer-alt traffic-light user-friends wifi yin-yang apple-alt pen male leaf house-user images hand-paper
  hand-holding-heart blender
`
  .trim()
  .split(/\s+/);

/** What an icon shows, in words. `names` is the catalogue's text with those of the list above, in its order. */
export const iconName = (icon: string, names: string): string =>
  names.split(';')[DEFAULT_ROUTINE_ICONS.indexOf(icon)] ?? icon.replaceAll('-', ' ');

export const NO_ICON = 'clock';

/** What there is to choose from: each icon once, and first the one that stands for none. */
export const iconChoices = (icons: readonly string[]): string[] => [...new Set([NO_ICON, ...icons])];
