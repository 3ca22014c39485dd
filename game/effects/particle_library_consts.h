// GENERATED CODE DO NOT MODIFY
// The ids of effects that code names: made by ParticleLibrary from its content.
#pragma once

namespace ParticleLibraryConsts {
inline constexpr int EXPLOSIONS_EXPLOSIONLARGE_ID = -1972487440;
inline constexpr int ENVIRONMENT_VOXEL_LEAFS_ID = -122600005;
inline constexpr int FX_CATAPULT_TRAIL_ID = 235011070;
inline constexpr int FX_SMOKE_BURST_LARGE_ID = -1940054358;
inline constexpr int FX_SPARK_LONG_ID = -2011712594;
inline constexpr int FX_HIDDENVEHICLEUNLOCK_ID = 263104486;
inline constexpr int FX_WATER_SPLASH_ID = -1420134960;
inline constexpr int FX_FLAMETHROWERSMOKE_ID = -2066311761;
inline constexpr int ENVIRONMENT_TREE_HIT_ID = 1384616977;
inline constexpr int UI_TOUCH_EFFECT_ID = 1565044178;
inline constexpr int UI_SUPER_FREE_GIFT_ID = -268474401;
inline constexpr int COINROOFPOPOUT_ID = -530439454;
inline constexpr int ENVIRONMENT_BEACHFENCEPARTICLE_ID = -1227977008;
inline constexpr int ENVIRONMENT_CRACKEDFOUNTAIN_ID = -940835023;
inline constexpr int ENVIRONMENT_CRACKEDOBLESK_ID = -122079263;
inline constexpr int ENVIRONMENT_FENCEPARTICLE_ID = 1479461563;
inline constexpr int ENVIRONMENT_HYDRANT_ID = 1286839340;
inline constexpr int ENVIRONMENT_LEAVES_ID = 1522945048;
inline constexpr int ENVIRONMENT_ROCKS_ID = -914863438;
inline constexpr int ENVIRONMENT_SANDPARTICLE_ID = 1877301702;
inline constexpr int ENVIRONMENT_MOONDUST_ID = 1451342319;
inline constexpr int EXPLOSIONS_BARREL_EXPLOSION_ID = -137712372;
inline constexpr int EXPLOSIONS_BULLET_HIT_ID = -234255834;
inline constexpr int EXPLOSIONS_EXPLOSION_ID = 725402180;
inline constexpr int EXPLOSIONS_SHIELDEXPLODE_ID = -1434351417;
inline constexpr int EXPLOSIONS_SNOWBREAK_ID = -1962565557;
inline constexpr int EXPLOSIONS_TELEFRAG_ID = -239484019;
inline constexpr int FX_COLLISION_ID = 637188661;
inline constexpr int FX_SPARK_ID = -2040504480;
inline constexpr int FX_STEAMPUFF_ID = -1363547435;
inline constexpr int FX_TELEPORT_ID = -1360201941;
inline constexpr int GACHABALL_SPARK_ID = 1010947967;
inline constexpr int GEMDROP_ID = 1582598846;
inline constexpr int OTHER_KILL_EFFECT_ID = 478281875;
inline constexpr int PICKUP_TEXT_ID = 101931089;
inline constexpr int SCORE_INDICATOR_ID = -415340095;
inline constexpr int UI_FAST_SPARKLE_EXPLOSION_ID = -1712752217;
inline constexpr int UI_FREE_GIFT_ID = 1569178403;
inline constexpr int UI_IMPACT_ID = -2100942490;
inline constexpr int UI_PARTICLE_SYSTEM_COIN_VACUUM_ID = -1233468415;
inline constexpr int UI_PARTICLE_SYSTEM_GEM_VACUUM_ID = -1330745751;
inline constexpr int UI_PARTICLE_SYSTEM_SPARK_ID = -1343180710;
inline constexpr int UI_PARTICLE_SYSTEM_SPARK_COIN_ID = -1233876297;
inline constexpr int UI_PARTICLE_SYSTEM_STAR_VACUUM_ID = -1403498324;
inline constexpr int UI_SCORE_INDICATOR_TEXT_ID = 1738354764;
inline constexpr int WEAPON_COLLECT_HEALTH_ID = -2123756955;
inline constexpr int WEAPON_FROZEN_ID = 1399309843;
inline constexpr int WEAPON_OIL_HIT_ID = 1363391585;
inline constexpr int WEAPON_SMOKE_BURST_ID = 394161903;
inline constexpr int WEAPON_SUPERTURRETFIRE_ID = 154193678;
inline constexpr int WEAPON_TURRETFIRE_ID = -656825031;
}  // namespace ParticleLibraryConsts
