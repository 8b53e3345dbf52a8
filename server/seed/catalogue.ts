/*
 * Gathers the fixed content of the app as one map from document path to fields. Single documents
 * are written out in full, while categories and pictures come from the lists, whose order sets the
 * rank. The caller supplies the template admins and the function that turns an asset name into the
 * stored address. Nothing is saved here; the map is only returned.
 */
import { breathingSun, nightLake, slowWaves } from '@/habits/rules/timerScenes';
import type { Documents, Seed } from './Seed';

const goalTitles = [
  'Run a half marathon',
  'Learn to play the guitar',
  'Read 20 books',
  'Save for a trip',
  'Learn a new language',
  'Sleep eight hours',
  'Cook at home more often',
  'Write a short story',
  'Start a garden',
  'Find a new job',
  'Launch my website',
  'Spend less time on my phone',
  'Drink more water',
  'Meditate every day',
  'Renovate the kitchen',
  'Plan our wedding',
  'Get my driving licence',
  'Pay back my loan',
  'Learn to swim',
  'Call my family every week',
  'Declutter the house',
  'Finish my thesis',
  'Climb a mountain',
  'Grow my business',
];

/**
 * The position in this list becomes both code and rank, starting at 1, so learning gets 2. Putting
 * a new entry in the middle renumbers all that follow; adding it at the end leaves the others
 * alone. The id becomes part of the document path.
 */
const communityCategories = [
  { id: 'health', title: 'Health', bgColors: ['#33B864', '#8FC49B'] },
  { id: 'learning', title: 'Learning', bgColors: ['#53A5DB', '#93C7E8'] },
  { id: 'career', title: 'Career', bgColors: ['#5D87AA', '#A5C4DA'] },
  { id: 'money', title: 'Money', bgColors: ['#F6B63A', '#FFD889'] },
  { id: 'family', title: 'Family and friends', bgColors: ['#E2739A', '#F5B6C5'] },
  { id: 'creativity', title: 'Creativity', bgColors: ['#8C7BD0', '#C3B8EC'] },
  { id: 'travel', title: 'Travel', bgColors: ['#EA8655', '#F7C9A6'] },
  { id: 'home', title: 'Home', bgColors: ['#B57B4E', '#E0B48C'] },
];

/**
 * Each name serves twice, as the document's id and as the end of an asset name: dawn becomes
 * board_backgrounds/dawn with the file background_dawn. Renaming one therefore needs an asset of
 * the new name.
 */
const backgrounds = ['dawn', 'mountains', 'paper', 'forest', 'noon', 'sea', 'dusk', 'dunes', 'winter', 'night'];
/**
 * These go into two places, the single list in ADMIN/IMMERSIVE_BGS and one APP_BGS document each.
 * Names shared with the list above still mean other pictures, because the prefix here is
 * wallpaper_.
 */
const wallpapers = ['dawn', 'noon', 'forest', 'dunes', 'dusk', 'night'];

/**
 * Must not be called while this module is still loading: habitIcons is a const defined further
 * down, and reading it before that line has run throws an error. That list is split at any run of
 * spaces or line breaks, so its text must not begin or end with one, or an empty name would join
 * the icons.
 */
export function catalogue({ file, templateAdmins }: Seed): Documents {
  // Keys are paths of a collection and an id. A path that is set twice keeps only the later value,
  // without any warning. The timer scenes are stored as JSON text, so whoever reads them has to
  // parse them.
  const documents: Documents = {
    'ADMIN/GOAL_TEMPLATES': { goalTemplates: goalTitles },
    'ADMIN/ROUTINE_ICONS': { icons: habitIcons },
    'ADMIN/IMMERSIVE_BGS': { bgs: wallpapers.map((name) => file(`wallpaper_${name}`)) },
    'ADMIN/TEMPLATES_ADMINS': { emails: templateAdmins, showTemplatesToPublic: true },
    'postTypes/story': { title: 'Story', code: 1, rank: 1, isPublished: true },
    'postTypes/question': { title: 'Question', code: 2, rank: 2, isPublished: true },
    'routine_BGS/sun': {
      title: 'Breathing sun',
      json: JSON.stringify(breathingSun()),
      thumbnailUrl: file('timer_sun'),
    },
    'routine_BGS/waves': {
      title: 'Slow waves',
      json: JSON.stringify(slowWaves()),
      thumbnailUrl: file('timer_waves'),
    },
    'routine_BGS/night': {
      title: 'Night lake',
      json: JSON.stringify(nightLake()),
      thumbnailUrl: file('timer_night'),
    },
    'music/rain': { title: 'Soft rain', url: file('sound_rain') },
    'music/waves': { title: 'Waves', url: file('sound_waves') },
    'music/chords': { title: 'Quiet chords', url: file('sound_chords') },
  };
  // Taking id out leaves title and bgColors in category, so the id appears only in the path and
  // not among the fields.
  for (const [i, { id, ...category }] of communityCategories.entries()) {
    const fields = { ...category, code: i + 1, rank: i + 1, isPublished: true, totalGoals: 0 };
    // Both collections get the very same object, not two copies. Changing a field through one path
    // in this map would change it under the other as well.
    documents[`categories/${id}`] = fields;
    documents[`goalTypes/${id}`] = fields;
  }
  // Ranks start at 1 here too, so dawn gets 1 and night, the tenth, gets 10.
  for (const [i, name] of backgrounds.entries())
    documents[`board_backgrounds/${name}`] = { url: file(`background_${name}`), rank: i + 1 };
  for (const [i, name] of wallpapers.entries())
    documents[`APP_BGS/${name}`] = { url: file(`wallpaper_${name}`), rank: i + 1 };
  return documents;
}

/** Names of the icon font, in the order in which people see them. */
const habitIcons =
  `clock running dumbbell walking biking swimmer hiking bed book-open book pen glass-whiskey apple-alt carrot utensils
  mug-hot coffee pray peace yin-yang hot-tub sun cloud leaf tree mountain heart smile kiss-beam grin-hearts brain
  lightbulb graduation-cap school chalkboard palette paint-brush brush music guitar drum headphones-alt podcast
  record-vinyl microphone-alt camera image images gamepad chess-knight briefcase business-time laptop-house desktop
  keyboard calendar-alt list-alt inbox envelope comment phone-volume mobile-alt newspaper poll chart-bar
  tachometer-alt trophy medal star gem rocket compass directions globe plane passport car gas-pump subway
  traffic-light archway building church house-user broom shower hand-sparkles pump-soap tooth toilet tshirt socks
  shoe-prints glasses capsules prescription notes-medical stethoscope tint eye child baby-carriage users user-friends
  user-tie people-carry hands-helping hand-holding-heart hand-paper male sign-language
  american-sign-language-interpreting cat dog paw horse fish bug bone basketball-ball bowling-ball skiing
  snowboarding skating shopping-basket shopping-bag shopping-cart gifts birthday-cake glass-cheers beer smoking ban
  pizza-slice hamburger cookie-bite pepper-hot egg blender flask atom balance-scale gavel credit-card dollar-sign
  donate money-bill-alt piggy-bank cash-register wifi hdd hashtag bell cut trash-alt frown apple android linux btc`.split(
    /\s+/,
  );
