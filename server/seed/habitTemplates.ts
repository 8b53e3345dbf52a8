import type { WeekDayName } from '@/agenda/records';
import type { RoutineCategoryRecord, RoutineTemplateRecord } from '@/habits/records';
import type { Documents, Seed } from './Seed';

const EVERY_DAY: WeekDayName[] = ['SUNDAY', 'MONDAY', 'TUESDAY', 'WEDNESDAY', 'THURSDAY', 'FRIDAY', 'SATURDAY'];
const WORK_DAYS = EVERY_DAY.slice(1, 6);
const COLORS: Record<string, string[]> = {
  blue: ['#53A5DB', '#93C7E8'],
  green: ['#33B864', '#8FC49B'],
  orange: ['#EA8655', '#F7C9A6'],
  yellow: ['#F6B63A', '#FFD889'],
  pink: ['#E2739A', '#F5B6C5'],
  violet: ['#8C7BD0', '#C3B8EC'],
};

interface Habit {
  title: string;
  description: string;
  icon: string;
  color: keyof typeof COLORS;
  categories: string[];
  times?: number;
  minutes?: number;
  days?: WeekDayName[];
  monthDays?: number[];
  at?: string;
  isToQuit?: boolean;
}

const categories: Record<string, Omit<RoutineCategoryRecord, 'id' | 'imageUrl'> & { picture: string }> = {
  essentials: {
    title: 'Essentials',
    description: 'Make the change, see the results',
    picture: 'picture_coffee',
    isForOnBoarding: true,
  },
  health: { title: 'Stay Healthy', description: 'Focus on your well-being', picture: 'picture_food' },
  active: { title: 'Stay Active', description: 'Boost your energy and dopamine levels', picture: 'picture_running' },
  mind: {
    title: 'Mindfulness',
    description: 'Manage stress and calm your mind & body',
    picture: 'picture_meditation',
  },
  sleep: {
    title: 'Improved Sleep',
    description: 'Conquer routines that lead to quality sleep',
    picture: 'background_night',
  },
  learning: {
    title: 'Learn new things',
    description: 'Discover the world from various angles',
    picture: 'picture_books',
  },
  home: { title: 'House Chores', description: 'Keep your home nice and tidy', picture: 'picture_house' },
  people: {
    title: 'Friends & Family',
    description: 'Make some time for your loved ones',
    picture: 'picture_camping',
  },
};

/** Words are keys of the catalogue, so that people read them in their own language. */
const habits: Habit[] = [
  {
    title: 'Drink_water_',
    description: 'Stay_hydrated',
    icon: 'glass-whiskey',
    color: 'blue',
    categories: ['essentials', 'health'],
    times: 8,
  },
  {
    title: 'Go_for_a_walk__',
    description: 'Straighten_your_mood_and_get_some_fresh_air',
    icon: 'walking',
    color: 'green',
    categories: ['essentials', 'active'],
    minutes: 20,
  },
  {
    title: 'Read',
    description: 'Expand_your_horizons_',
    icon: 'book-open',
    color: 'orange',
    categories: ['essentials', 'learning'],
    minutes: 20,
  },
  {
    title: 'Sleep_for_eight_hours_',
    description: 'Energize_and_rejuvenate_your_body',
    icon: 'bed',
    color: 'violet',
    categories: ['essentials', 'sleep'],
    at: '10:30 pm',
  },
  {
    title: 'Be_grateful',
    description: 'Gratitude_increases_mental_strength',
    icon: 'heart',
    color: 'pink',
    categories: ['essentials', 'mind'],
    times: 3,
  },
  {
    title: 'Make_task_lists',
    description: 'Keep_tabs_on_what_needs_to_be_done',
    icon: 'list-alt',
    color: 'yellow',
    categories: ['essentials'],
    at: '08:00 am',
  },
  {
    title: 'Check_on_my_goals',
    description: "Check_on_your_goal's_health_and_update_progress_to_stay_on_track_towards_your_dreams",
    icon: 'trophy',
    color: 'yellow',
    categories: ['essentials'],
    days: ['SUNDAY'],
  },
  {
    title: 'Eat_fruits_and_veggies',
    description: 'Your_body_will_be_happy',
    icon: 'apple-alt',
    color: 'green',
    categories: ['health'],
    times: 5,
  },
  {
    title: 'Eat_a_healthy_meal_',
    description: 'Maintain_your_body_with_nutritious_meals',
    icon: 'utensils',
    color: 'orange',
    categories: ['health'],
  },
  {
    title: 'Take_vitamins__',
    description: 'Boost_your_immune_system_with_a_dose_of_awesomeness',
    icon: 'capsules',
    color: 'yellow',
    categories: ['health'],
    at: '09:00 am',
  },
  {
    title: 'Less_Sugar',
    description: 'Clear_your_skin_and_lose_weight_with_less_sugar_in_your_diet',
    icon: 'cookie-bite',
    color: 'pink',
    categories: ['health'],
    isToQuit: true,
  },
  {
    title: "Don't_slouch",
    description: 'Check_your_posture_against_slouching',
    icon: 'male',
    color: 'blue',
    categories: ['health'],
    times: 3,
  },
  {
    title: 'Cook_something_new',
    description: 'Explore_new_recipes',
    icon: 'pepper-hot',
    color: 'orange',
    categories: ['health'],
    days: ['SATURDAY'],
  },
  {
    title: 'Work_out_',
    description: 'Boost_your_energy_levels',
    icon: 'dumbbell',
    color: 'blue',
    categories: ['active'],
    minutes: 40,
    days: ['TUESDAY', 'FRIDAY'],
  },
  {
    title: 'Exercise',
    description: 'Get_your_blood_pumping',
    icon: 'running',
    color: 'orange',
    categories: ['active'],
    minutes: 30,
    days: ['MONDAY', 'WEDNESDAY', 'SATURDAY'],
  },
  {
    title: 'Nature_time',
    description: 'Connect_with_nature',
    icon: 'tree',
    color: 'green',
    categories: ['active'],
    minutes: 45,
    days: ['SUNDAY'],
  },
  {
    title: 'Walk_my_dog',
    description: 'Time_to_take_care_of_your_pupps_',
    icon: 'dog',
    color: 'orange',
    categories: ['active'],
    times: 2,
  },
  {
    title: 'Meditate_',
    description: 'Have_some_time_to_rejoice',
    icon: 'pray',
    color: 'violet',
    categories: ['mind'],
    minutes: 10,
  },
  {
    title: 'Deep_breathing_',
    description: 'Regain_focus_and_calm_your_mind',
    icon: 'cloud',
    color: 'blue',
    categories: ['mind'],
    minutes: 5,
  },
  {
    title: 'Practice_affirmations_',
    description: 'Add_positivity_to_your_day',
    icon: 'smile',
    color: 'yellow',
    categories: ['mind'],
    at: '07:30 am',
  },
  {
    title: 'Practice_visualization_',
    description: 'Widen_your_horizons_and_improve_creativity',
    icon: 'eye',
    color: 'violet',
    categories: ['mind'],
    minutes: 10,
  },
  {
    title: 'Take_a_break_relax',
    description: 'Make_time_for_yourself',
    icon: 'mug-hot',
    color: 'orange',
    categories: ['mind'],
    minutes: 15,
  },
  {
    title: 'No_Distractions',
    description: 'Block_the_noise_and_get_some_mind_clarity',
    icon: 'brain',
    color: 'violet',
    categories: ['mind'],
    minutes: 50,
    days: WORK_DAYS,
  },
  {
    title: 'No_Caffeine_past_7_PM',
    description: 'Substitute_late_caffeine_consumption_with_tea_or_juice',
    icon: 'coffee',
    color: 'orange',
    categories: ['sleep'],
  },
  {
    title: 'Reflect_on_my_day_',
    description: 'Analyze_and_improve_everyday',
    icon: 'pen',
    color: 'yellow',
    categories: ['sleep', 'mind'],
    at: '09:30 pm',
  },
  {
    title: 'Wake_up_early',
    description: 'Add_more_hours_of_productivity_to_your_mornings',
    icon: 'sun',
    color: 'yellow',
    categories: ['sleep'],
    at: '06:30 am',
    days: WORK_DAYS,
  },
  {
    title: 'Make_my_bed',
    description: 'The_right_start_to_your_morning',
    icon: 'bed',
    color: 'blue',
    categories: ['sleep', 'home'],
    at: '07:00 am',
  },
  {
    title: 'Learn_something_new',
    description: 'Knowledge_is_power',
    icon: 'lightbulb',
    color: 'yellow',
    categories: ['learning'],
    minutes: 15,
  },
  {
    title: 'Study__',
    description: 'Discover__explore_new_knowledge_paths',
    icon: 'graduation-cap',
    color: 'blue',
    categories: ['learning'],
    minutes: 45,
    days: WORK_DAYS,
  },
  {
    title: 'Learn_to_play_a_musical_instrument',
    description: 'Feed_your_soul_while_having_a_fun_learning_experience',
    icon: 'guitar',
    color: 'orange',
    categories: ['learning'],
    minutes: 20,
  },
  {
    title: 'Listen_to_podcast',
    description: 'Listen_to_fun,_yet_educational_discussions',
    icon: 'podcast',
    color: 'violet',
    categories: ['learning'],
    minutes: 30,
    days: WORK_DAYS,
  },
  {
    title: 'Paint',
    description: 'Ignite_your_creativity_with_pairing/drawing',
    icon: 'palette',
    color: 'pink',
    categories: ['learning'],
    minutes: 30,
    days: ['SATURDAY'],
  },
  {
    title: 'Tidy_the_house_',
    description: 'Tidy_house,_happy_family',
    icon: 'broom',
    color: 'green',
    categories: ['home'],
    minutes: 10,
  },
  {
    title: 'Vaccum__Mop',
    description: 'Let_your_house_shine',
    icon: 'brush',
    color: 'blue',
    categories: ['home'],
    days: ['SATURDAY'],
  },
  {
    title: 'Laundry__',
    description: 'Stay_fresh_and_keep_your_outfits_clean',
    icon: 'tshirt',
    color: 'violet',
    categories: ['home'],
    days: ['WEDNESDAY', 'SUNDAY'],
  },
  {
    title: 'Take_the_trash_out__',
    description: 'Keep_it_clean',
    icon: 'trash-alt',
    color: 'green',
    categories: ['home'],
    days: ['MONDAY'],
    at: '08:00 pm',
  },
  {
    title: 'Pay_bills__',
    description: 'Stay_on_top_of_your_bills_',
    icon: 'credit-card',
    color: 'yellow',
    categories: ['home'],
    monthDays: [1],
  },
  {
    title: 'Call_loved_ones',
    description: 'Connect_with_friends_and_relatives',
    icon: 'phone-volume',
    color: 'pink',
    categories: ['people'],
    days: ['SUNDAY'],
  },
  {
    title: 'Hang_out_with_friend_',
    description: 'Laughter,_memories,_and_solid_connections',
    icon: 'user-friends',
    color: 'orange',
    categories: ['people'],
    days: ['FRIDAY'],
  },
  {
    title: 'Say_positive_things_to_my_partner__',
    description: 'It_makes_a_world_of_a_difference',
    icon: 'kiss-beam',
    color: 'pink',
    categories: ['people'],
  },
  {
    title: 'Donate',
    description: 'Give_back_to_community_for_good_karma',
    icon: 'hand-holding-heart',
    color: 'green',
    categories: ['people'],
    monthDays: [15],
  },
];

const words = (key: string): string => key.replaceAll('_', ' ');

function habitSettings(habit: Habit, userId: string, now: number): RoutineTemplateRecord['routine'] {
  return {
    title: words(habit.title),
    description: words(habit.description),
    icon: habit.icon,
    bgColors: COLORS[habit.color],
    isStartHabit: !habit.isToQuit,
    dailyGoal: habit.times ?? 1,
    unit: '',
    userId,
    dateCreated: now,
    chosenDays: habit.days ?? EVERY_DAY,
    recurrenceInterval: habit.monthDays ? 'MONTHLY' : habit.days ? 'WEEKLY' : 'DAILY',
    interval: 1,
    requiredDaysOfMonth: habit.monthDays ?? [],
    selectedTime: habit.at ?? null,
    isTimelyRoutine: !!habit.minutes,
    countDuration: habit.minutes ?? null,
    isNewStyleOfRoutines: true,
    hasReminders: false,
  };
}

export function habitTemplates({ file, uidOf, now }: Seed): Documents {
  const documents: Documents = {};
  // Readers see them in the order of their ids.
  const idOf = (name: string) => `${Object.keys(categories).indexOf(name) + 1}_${name}`;
  for (const [name, { picture, ...category }] of Object.entries(categories))
    documents[`routine_categories/${idOf(name)}`] = { ...category, imageUrl: file(picture), isPublished: true };
  const templates: RoutineTemplateRecord[] = habits.map((habit) => ({
    id: habit.title
      .toLowerCase()
      .replace(/[\W_]+/g, '_')
      .replace(/_$/, ''),
    routine: habitSettings(habit, uidOf('norim'), now),
    reminders: [],
    categoryIds: habit.categories.map(idOf),
    isPublished: true,
  }));
  for (const { id, ...template } of templates) documents[`routine_templates/${id}`] = template;
  // The habit editor's own suggestions.
  documents['ADMIN/ROUTINE_TEMPLATES'] = { routineTemplates: templates };
  return documents;
}

/** As somebody has it who took it from the library. */
export function habitNamed(title: string, userId: string, now: number): RoutineTemplateRecord['routine'] {
  const habit = habits.find((each) => words(each.title).trim() === title);
  if (!habit) throw new Error(`There is no habit "${title}"`);
  return { ...habitSettings(habit, userId, now), title };
}
