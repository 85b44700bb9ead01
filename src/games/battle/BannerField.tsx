/*
 * Offers the battle banners as a group of radio buttons, with the choice held by the parent
 * through value and onChange. The label wraps both the input and the pictogram, so a click on the
 * picture selects its banner.
 */
import { Pictogram } from '@/app/ui/Pictogram';
import { battleBanners } from '../rules/generals/banners';
import './BannerField.css';

type Props = { value: string; onChange: (banner: string) => void };

export const BannerField = ({ value, onChange }: Props) => (
  <fieldset className="banner-field">
    <legend>Your banner</legend>
    {battleBanners.map((banner) => (
      <label key={banner}>
        <input
          type="radio"
          className="spoken-only"
          name="banner"
          aria-label={banner}
          checked={banner === value}
          onChange={() => onChange(banner)}
        />
        <Pictogram>{banner}</Pictogram>
      </label>
    ))}
  </fieldset>
);
