import { PersonPhoto } from '@/app/ui/PersonPhoto';

type Props = {
  id: number | null | undefined;
  name: string;
  /** The match in which they are seen as a player. */
  match?: number;
};

export const ScrabblePhoto = ({ id, name, match }: Props) => (
  <PersonPhoto
    name={name}
    personId={id ?? null}
    endpointOverride={
      match === undefined
        ? `/games/scrabble/people/${id}/photo`
        : `/games/scrabble/${match}/players/${id}/photo`
    }
  />
);
