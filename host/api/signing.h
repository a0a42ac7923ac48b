// What a run tells the signature handler `handler.so` through hostCore_GetConfiguration. It stays in memory:
// a password never reaches the disk. Each value is read when it is needed, so it may change between two
// signatures.
#pragma once

// Under this name the handler registers, and signatures name it as their /Filter.
inline constexpr char kCertificateHandler[] = "Kelvo.TRKLite";

// Who signs: the path of a PKCS #12 file with a private key, its certificate and those above it.
inline constexpr char kSigningIdentity[] = "Signing:Identity";
inline constexpr char kSigningPassword[] = "Signing:Password";

// What goes into the signature where the script that asked for it says nothing else. Without a name it is the
// certificate's.
inline constexpr char kSigningName[] = "Signing:Name";
inline constexpr char kSigningReason[] = "Signing:Reason";
inline constexpr char kSigningLocation[] = "Signing:Location";

// PEM files with certificates that are trusted beside the system's, one path on each line.
inline constexpr char kTrustedCertificates[] = "Signing:Trusted";
