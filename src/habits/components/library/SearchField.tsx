import { NorimTextField } from '@/forms/components/NorimTextField';
import { useTheme } from '@/kit/components/theme';
import { convertHexToRgbA } from '@/kit/rules/colors';
import { Ntrans } from '@/translations/Ntrans';

interface SearchFieldProps {
  /** Null while nobody searches. */
  query: string | null;
  onSearch: (query: string | null) => void;
}

/** Finds while one types. Words keep their results after the field has been left: a press on one leaves it first. */
export function SearchField({ query, onSearch }: SearchFieldProps) {
  const { surface, accent } = useTheme();
  return (
    <NorimTextField
      value={query ?? ''}
      onChangeText={onSearch}
      onFocus={() => onSearch(query ?? '')}
      onBlur={() => !query?.trim() && onSearch(null)}
      placeholder={Ntrans.getT(Ntrans.getAll().search_dot_dot_dot)}
      returnKeyType="search"
      showClearIcon
      _style={{
        height: 48,
        paddingLeft: 20,
        borderRadius: 25,
        fontSize: 14,
        backgroundColor: surface,
        borderColor: convertHexToRgbA(accent, 0.3),
      }}
    />
  );
}
