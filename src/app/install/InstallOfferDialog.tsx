type Props = {
  /** Holds the offer back while something else needs the user. */
  blocked?: boolean;
  /** Shows the offer at once, because the user asked for it. */
  forceOpen?: boolean;
  onClose: () => void;
};

export function InstallOfferDialog(_: Props) {
  return null;
}
