// What the program, the plug-in and the signature handler `handler.so` agree on. A run tells the handler its
// settings through hostCore_GetConfiguration. They stay in memory: a password never reaches the disk. Each is
// read when it is needed, so it may change between two signatures.
#pragma once

// Under this name the handler registers, and signatures name it as their /Filter.
inline constexpr char kCertificateHandler[] = "Kelvo.TRKLite";

// What a script's member says when the handler doesn't know that kind of signature, or what is asked of it.
inline constexpr char kUnsupported[] = "Operation not supported by security handler";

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
